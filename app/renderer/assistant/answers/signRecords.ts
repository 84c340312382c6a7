// A shop sign as a photo shows it. Whatever could not be made out is "unknown" or null.

export type SignType =
  | "aluminum_panel"
  | "acrylic_lightbox"
  | "soft_film_lightbox"
  | "printed_banner"
  | "metal_panel"
  | "stone_finish"
  | "other"
  | "unknown";

export type PanelMaterial =
  "aluminum_panel" | "acrylic" | "soft_film" | "printed_banner" | "metal" | "stone" | "wood" | "other" | "unknown";

export type LetterTechnique =
  | "suction_lit"
  | "flat_lit"
  | "resin_lit"
  | "mini_lit"
  | "stainless"
  | "iron_painted"
  | "perforated"
  | "acrylic_unlit"
  | "crystal"
  | "neon"
  | "other"
  | "unknown";

export type Lighting = "front" | "back" | "none" | "unknown";

/** Each `confidence` runs from 0 to 1. */
export interface SignageAnalysis {
  /** A drawing of the sign, no photo. */
  isRendering: boolean;
  signType: SignType;
  panel: { material: PanelMaterial; confidence: number };
  letters: {
    technique: LetterTechnique;
    lit: Lighting;
    count: number | null;
    chineseCount: number | null;
    latinCount: number | null;
    heightCm: number | null;
    color: string;
    confidence: number;
  };
  lightbox: { present: boolean; type: string; confidence: number };
  installation: { heightM: number | null; needsCrane: boolean | null; method: string; confidence: number };
  measurements: { widthM: number | null; heightM: number | null; letterHeightCm: number | null };
  questions: { id: string; text: string; options: string[] }[];
  summary: string;
  confidence: number;
  source: "local" | "cache" | "ai";
}
