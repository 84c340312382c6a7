/**
 * How many bytes the texts (.xml) in a zip file unpack to, as its directory tells; 0 for a file without one. Look
 * before unpacking: a few kilobytes can hold gigabytes.
 */
export function unpackedTextBytes(bytes: Uint8Array): number {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const end = endOfDirectory(view);
  if (end === undefined) return 0;
  let total = 0;
  let entry = view.getUint32(end + 16, true);
  while (entry + 46 <= end && view.getUint32(entry, true) === 0x02014b50) {
    const nameLength = view.getUint16(entry + 28, true);
    const name = new TextDecoder().decode(bytes.subarray(entry + 46, entry + 46 + nameLength));
    if (/\.(xml|rels)$/i.test(name)) total += view.getUint32(entry + 24, true);
    entry += 46 + nameLength + view.getUint16(entry + 30, true) + view.getUint16(entry + 32, true);
  }
  return total;
}

/** It stands at the end of the file, before a remark of at most 64 KB. */
function endOfDirectory(view: DataView): number | undefined {
  const first = Math.max(0, view.byteLength - 22 - 0xffff);
  for (let place = view.byteLength - 22; place >= first; place--) {
    if (view.getUint32(place, true) === 0x06054b50) return place;
  }
  return undefined;
}
