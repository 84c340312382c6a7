import type { TestProject } from "vitest/node";
import { serveGallery } from "./gallery";

declare module "vitest" {
  interface ProvidedContext {
    galleryUrl: string;
  }
}

/** Builds the gallery once for all tests of the UI kit. */
export default async function setup(project: TestProject) {
  const gallery = await serveGallery();
  project.provide("galleryUrl", gallery.url);
  return gallery.close;
}
