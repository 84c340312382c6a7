// What a customer's file is for.

export type FileRole = "source" | "reference" | "finished" | "template" | "stamped" | "other";

/** `isBillable`: the order is made from such a file. */
export const FILE_ROLES: readonly { key: FileRole; label: string; isBillable: boolean }[] = [
  { key: "source", label: "印刷源文件", isBillable: true },
  { key: "reference", label: "参考图", isBillable: false },
  { key: "finished", label: "成品图 / 效果图", isBillable: false },
  { key: "template", label: "模板 / 刀版 / 版式", isBillable: false },
  { key: "stamped", label: "盖章 / 签字件", isBillable: true },
  { key: "other", label: "其他附件", isBillable: false },
];

const roleOf = (key: string) => FILE_ROLES.find((role) => role.key === key);

export const fileRoleLabel = (key: string) => roleOf(key)?.label ?? "其他附件";

export const isBillableRole = (key: string) => roleOf(key)?.isBillable === true;

const ROLE_WORDS: readonly [role: FileRole, words: RegExp][] = [
  ["template", /刀版|模板|版式|die|template/],
  ["stamped", /盖章|签字|签章|合同|stamp|sign/],
  ["finished", /成品|效果|样机|mockup|preview/],
];

/** What a new file is probably for, by its name. */
export function guessFileRole({ fileName, kind }: { fileName: string; kind: string }): FileRole {
  const name = fileName.toLowerCase();
  const named = ROLE_WORDS.find(([, words]) => words.test(name));
  if (named) return named[0];
  if (kind === "pdf") return "source";
  return kind === "image" ? "reference" : "other";
}
