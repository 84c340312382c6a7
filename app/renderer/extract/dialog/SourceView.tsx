import type { ExtractRunResult } from "../session/extractState";

/** The customer's own words, to compare with. */
export const SourceView = ({ result: { imageUrl, textPreview } }: { result: ExtractRunResult }) => (
  <aside className="source">
    {imageUrl && <img src={imageUrl} alt="识别原图" />}
    {textPreview && <pre>{textPreview}</pre>}
  </aside>
);
