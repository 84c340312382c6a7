import { afterAll, afterEach, beforeEach, vi } from "vitest";
import { startService } from "../../tools/service/service";

/** One service for all tests of a file. Each test begins with nothing planned, and leaves no clock or global behind. */
export async function serviceForFile() {
  const service = await startService();
  afterAll(() => service.close());
  beforeEach(() => {
    service.answerNormally();
    service.forgetRequests();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
  return service;
}
