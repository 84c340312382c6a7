// How much an order that is read out of files may hold. The limits of the files themselves are the readers' own.

/** Files of one run. */
export const MAX_EXTRACT_FILES = 5;
/** Characters of the order note, as the text box counts them. */
export const ORDER_NOTE_MAX_CHARS = 500;
/** Filter of the file picker. */
export const EXTRACT_ACCEPT = ".pdf,image/png,image/jpeg,image/webp,image/bmp,image/gif,image/tiff";

/** Characters of a document that go to the service. */
export const EXTRACT_TEXT_MAX_CHARS = 6000;
/** Lines of one order. */
export const EXTRACT_MAX_ITEMS = 20;
export const EXTRACT_MAX_QUESTIONS = 3;

/** With fewer characters a document counts as unread. */
export const MIN_LOCAL_TEXT_CHARS = 40;
/** Recognised text below this confidence (0 to 100) is not trusted. */
export const MIN_OCR_CONFIDENCE = 60;
/** The user is asked to check whatever was read with less (0 to 1). */
export const REVIEW_CONFIDENCE_MIN = 0.9;

export const TEXT_PREVIEW_CHARS = 300;
export const PROGRESS_THROTTLE_MS = 200;
