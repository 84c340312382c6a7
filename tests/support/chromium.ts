import { type Browser, chromium } from "playwright-core";
import { headlessChromium } from "../../tools/runtime/headlessChromium";

/** Starts the window's oldest engine, Chromium 108, without a screen. The caller closes it. */
export async function launchChromium(): Promise<Browser> {
  return chromium.launch({ ...(await headlessChromium()), args: ["--disable-gpu"] });
}
