import { useState } from "react";
import { LOGIN_LOGO_IMAGE } from "../../illustrations/loginLogo";
import { MascotPanel, WrennaBust, WrennaHead } from "../../illustrations/MascotPanel";
import { QUICK_ART, QuickArt, type QuickArtName } from "../../illustrations/QuickArt";
import { WelcomeArt } from "../../illustrations/WelcomeArt";
import { Switch } from "../../Switch";

export const title = "插图";

const QUICK_ART_NAMES = Object.keys(QUICK_ART) as QuickArtName[];

const BANNER = {
  position: "relative",
  isolation: "isolate",
  overflow: "hidden",
  minHeight: "14rem",
  background: "linear-gradient(115deg, #14362a, #2a7d3f 72%, #4caf50)",
  color: "#fff",
} as const;

/** The coloured pictures of the dashboard and of the sign-in page. */
export function Illustrations() {
  const [shy, setShy] = useState(false);
  return (
    <>
      <div className="card padded row">
        {QUICK_ART_NAMES.map((name) => (
          <figure key={name}>
            <QuickArt name={name} />
            <QuickArt name={name} size={72} />
            <figcaption>{name}</figcaption>
          </figure>
        ))}
      </div>
      <div className="card padded row">
        {[24, 32, 48, 120].map((size) => (
          <img key={size} src={LOGIN_LOGO_IMAGE} width={size} height={size} alt="" />
        ))}
      </div>
      <div className="card padded row">
        <WrennaBust />
        <WrennaHead />
      </div>
      <div className="card padded" style={{ height: "40rem" }}>
        <MascotPanel shy={shy} />
      </div>
      <Switch checked={shy} onChange={setShy} label="密码框有焦点" />
      <div className="card" style={BANNER}>
        <WelcomeArt />
        <p>Corvane · 你的门店经营伙伴</p>
        <h3>早上好，林晓。</h3>
        <p>2026-12-31 · 晨光图文 · 今日已开 8 单 ，生意有数，今天也从容一点。</p>
      </div>
    </>
  );
}
