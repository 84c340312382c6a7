import { spawnSync } from "node:child_process";

/** Gives a bare Debian machine a font with Chinese characters, where this process may install one. */
export function ensureChineseFont() {
  const fonts = spawnSync("fc-list", [":lang=zh-cn"], { encoding: "utf8" });
  if (process.platform !== "linux" || process.getuid?.() !== 0 || fonts.stdout) return;
  const apt = (...values: string[]) =>
    spawnSync("apt-get", ["-qq", ...values], {
      stdio: "ignore",
      env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" },
    });
  apt("update");
  if (apt("install", "-y", "--no-install-recommends", "fontconfig", "fonts-noto-cjk").status !== 0) {
    console.log("No Chinese font could be installed: pictures of the screens will show empty boxes.");
  }
}
