/** Small texts by key. A store that cannot be read counts as empty; a text that cannot be written is dropped. */
export type TextStore = {
  read(key: string): string | null;
  /** False when the text could not be kept. */
  write(key: string, text: string): boolean;
  remove(key: string): void;
};

// The storage is looked up at each use: where it is blocked, already naming it throws.
const textStore = (storage: () => Storage): TextStore => ({
  read(key) {
    try {
      return storage().getItem(key);
    } catch {
      return null;
    }
  },
  write(key, text) {
    try {
      storage().setItem(key, text);
      return true;
    } catch {
      return false;
    }
  },
  remove(key) {
    try {
      storage().removeItem(key);
    } catch {
      // What cannot be reached cannot be read either.
    }
  },
});

/** Lasts on this computer, per edition. */
export const deviceStore = textStore(() => localStorage);

/** Ends with the window. */
export const windowStore = textStore(() => sessionStorage);
