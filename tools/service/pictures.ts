/*
 * Stores, serves and removes pictures in the shop's own map, keyed by an id from the client.
 */
import type { Content, ShopCall } from "./backend";
import { fieldsOf, invalid, oneOf } from "./input";
import { Refusal } from "./refusal";

/** Keeps a picture under the id that the client gave it; sending it again changes nothing. */
export function savePicture({ shop, query, body }: ShopCall) {
  const id = query.get("id");
  const fields = fieldsOf(body);
  const mime = oneOf(fields, "mime", ["image/jpeg", "image/png"]);
  const { data } = fields;
  if (!id) throw invalid("缺少图片编号");
  // Buffer.from skips characters that are not Base64 instead of throwing, so bad data has to be
  // refused before decoding.
  if (typeof data !== "string" || !data || !/^[A-Za-z0-9+/]*={0,2}$/.test(data)) throw invalid("图片内容不是 Base64");
  if (!shop.pictures.has(id)) shop.pictures.set(id, { mime, bytes: Buffer.from(data, "base64") });
}

export function readPicture({ shop, params }: ShopCall): Content {
  const picture = shop.pictures.get(params.id ?? "");
  if (!picture) throw new Refusal(404, "image_not_found", "找不到这张图片");
  return { contentType: picture.mime, content: picture.bytes };
}

export function deletePicture({ shop, params }: ShopCall) {
  // An unknown id is no error here, so a delete can be repeated, while readPicture answers 404.
  shop.pictures.delete(params.id ?? "");
}
