/** The address of a file that the build puts beside the start page. */
export const besidePage = (path: string) => new URL(path, document.baseURI).href;
