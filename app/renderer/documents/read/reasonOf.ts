import { messageOf } from "../../core/texts";

/** What went wrong, for the end of a sentence. The engines fail with errors, with texts, and once with nothing. */
export const reasonOf = (error: unknown, unknown = "未知原因") => (error ? messageOf(error) || unknown : unknown);
