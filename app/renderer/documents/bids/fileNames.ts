import { trimmed } from "../../core/basics/texts";

/** A name without the characters that a Windows file name cannot hold. */
export const fileNamePart = (name: string) => trimmed(name).replace(/[\\/:*?"<>|]/g, "");
