export type DownloadResult = "saved" | "cancelled" | "failed";

/** How the download of an address ended. A save dialog that the user cancelled has saved nothing. */
export type DownloadEnd = { url: string; result: DownloadResult };

export type ExitListener = (hasGivenUpOrder: boolean) => Promise<void>;

/** What the desktop host does for the page. Every operation answers asynchronously. */
export type DesktopBridge = {
  /** The folder that the user chose, or the empty text. */
  pickFolder(): Promise<string>;
  desktopDir(): Promise<string>;
  /** Writes the file without asking and gives its full path. An empty folder means the desktop. */
  writeBackup(dir: string, filename: string, content: string): Promise<string>;
  /** The decrypted vault text, or the empty text. */
  readVault(): Promise<string>;
  writeVault(content: string): Promise<boolean>;
  clearVault(): Promise<void>;
  vaultAvailable(): Promise<boolean>;
  /**
   * Calls the listener when the user ends the program, which waits a moment for it, and tells it whether the user has
   * given an unsaved order up. The result takes the listener away again.
   */
  onExit?(listener: ExitListener): () => void;
  /** Calls the listener whenever a download of this page ends; the result takes the listener away again. */
  onDownloadEnd(listener: (end: DownloadEnd) => void): () => void;
};

declare global {
  interface Window {
    velmoraDesktop?: DesktopBridge;
  }
}

/** The host's bridge, or null when the page runs in an ordinary browser. */
export const getDesktopBridge = (): DesktopBridge | null =>
  typeof window === "undefined" ? null : (window.velmoraDesktop ?? null);

export const hasDesktopBridge = () => getDesktopBridge() !== null;

/** The path of the user's desktop folder, or the empty text without the host. */
export const getDesktopDir = async () => (await getDesktopBridge()?.desktopDir()) ?? "";

/** The folder that the user chose in the host's dialog, or the empty text. */
export const pickDesktopFolder = async () => (await getDesktopBridge()?.pickFolder()) ?? "";

/**
 * Waits for the end of the download that the page is about to start for the address. Call it before the
 * link is clicked. An ordinary browser reports nothing, so there a started download counts as saved.
 */
export function downloadEnd(url: string): Promise<DownloadResult> {
  const bridge = getDesktopBridge();
  if (!bridge) return Promise.resolve("saved");
  return new Promise((resolve) => {
    const forget = bridge.onDownloadEnd((end) => {
      if (end.url !== url) return;
      forget();
      resolve(end.result);
    });
  });
}
