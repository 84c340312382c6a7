// What the test calls inside the page, as the global `client`.
export { createHarnessSession } from "../../app/renderer/cloud/ai/harness";
export { askHarnessStream } from "../../app/renderer/cloud/ai/harnessStream";
export { getCertificateImages } from "../../app/renderer/cloud/imageLibrary";
export { compressImage } from "../../app/renderer/cloud/images";
export { startLiveSync } from "../../app/renderer/cloud/liveChannel";
export { submitLogin } from "../../app/renderer/cloud/serverOperations";
export { setTokens } from "../../app/renderer/cloud/session";
