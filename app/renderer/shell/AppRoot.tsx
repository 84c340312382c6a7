import { EDITIONS } from "../../edition/editions";
import { APP_VERSION, BUILD_EDITION } from "../core/edition";
import "./root.css";
import { LOGIN_LOGO_IMAGE } from "./ui/illustrations/loginLogo";
import { useColumnAutoFit } from "./ui/table/useColumnAutoFit";

/** Chooses what the window shows. */
export function AppRoot() {
  useColumnAutoFit();
  return (
    <main className="root-screen">
      <img src={LOGIN_LOGO_IMAGE} alt="" />
      <h1>Corvane</h1>
      <p>图文快印店 · 经营管理软件</p>
      <small>
        {EDITIONS[BUILD_EDITION].suffix} · 版本 {APP_VERSION}
      </small>
    </main>
  );
}
