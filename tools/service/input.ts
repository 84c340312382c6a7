import { isPlainObject } from "../../app/renderer/core/basics/values";
import { Refusal } from "./refusal";

export type Fields = Record<string, unknown>;

export const invalid = (message: string) => new Refusal(400, "invalid_request", message);

/** The members of a JSON object; every other value is refused. */
export function fieldsOf(value: unknown): Fields {
  if (!isPlainObject(value)) throw invalid("请求内容必须是一个 JSON 对象");
  return value;
}

/** A text that may be left out or null, trimmed; "" when there is none. */
export function optionalText(fields: Fields, key: string, maxLength = 200): string {
  const value = fields[key] ?? "";
  if (typeof value !== "string") throw invalid(`${key} 必须是文字`);
  if (value.length > maxLength) throw invalid(`${key} 超过 ${maxLength} 字`);
  return value.trim();
}

/** A text that must be there, trimmed. */
export function text(fields: Fields, key: string, maxLength = 200): string {
  const value = optionalText(fields, key, maxLength);
  if (!value) throw invalid(`缺少 ${key}`);
  return value;
}

/** A new password, exactly as typed. */
export function newPassword(fields: Fields): string {
  const { password } = fields;
  if (typeof password !== "string" || password.length < 8) throw invalid("密码至少 8 位");
  if (password.length > 200) throw invalid("密码太长");
  return password;
}

export function phoneNumber(fields: Fields): string {
  const phone = text(fields, "phone");
  if (!/^1\d{10}$/.test(phone)) throw invalid("请填写 11 位手机号");
  return phone;
}

export function wholeNumber(fields: Fields, key: string): number {
  const value = fields[key];
  if (typeof value !== "number" || !Number.isSafeInteger(value) || value < 0) throw invalid(`${key} 必须是非负整数`);
  return value;
}

export function oneOf<Value extends string>(fields: Fields, key: string, values: readonly Value[]): Value {
  const value = values.find((known) => known === fields[key]);
  if (value === undefined) throw invalid(`${key} 只能是 ${values.join("、")}`);
  return value;
}

export function listOf(fields: Fields, key: string, maxLength: number): unknown[] {
  const value = fields[key];
  if (!Array.isArray(value)) throw invalid(`${key} 必须是列表`);
  if (value.length > maxLength) throw new Refusal(413, "too_many", `${key} 一次最多 ${maxLength} 条`);
  return value;
}

/** A whole number of the address's query, kept within its bounds. */
export function queryNumber(query: URLSearchParams, key: string, fallback: number, min: number, max: number): number {
  const value = query.has(key) ? Number(query.get(key)) : fallback;
  if (!Number.isFinite(value)) throw invalid(`${key} 必须是数字`);
  return Math.min(max, Math.max(min, Math.trunc(value)));
}
