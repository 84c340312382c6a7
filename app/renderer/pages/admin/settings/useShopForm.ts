import { useState } from "react";
import { SHOP_FIELD_MAP } from "../../../cloud/shopSettings";
import { normalizeCodePrefix } from "../../../core/basics/codes";
import type { Settings } from "../../../core/records/settings";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";

type ShopField = keyof typeof SHOP_FIELD_MAP;
export type ShopTexts = Record<ShopField, string>;

const FIELDS = Object.keys(SHOP_FIELD_MAP) as ShopField[];

const AS_TYPED: readonly ShopField[] = ["receiptTitle", "receiptFooter", "quoteTerms"];

const pickShopTexts = (settings: Pick<Settings, ShopField>, fields = FIELDS) =>
  Object.fromEntries(fields.map((field) => [field, settings[field] ?? ""])) as ShopTexts;

/** What a box for the prefix of document numbers keeps of a typed text. */
export const typedPrefix = (text: string) =>
  text
    .toUpperCase()
    .replace(/[^A-Z]/g, "")
    .slice(0, 4);

/** The texts as they are stored. */
function cleanShopTexts(texts: ShopTexts): ShopTexts {
  const trimmed = FIELDS.map((field) => [field, AS_TYPED.includes(field) ? texts[field] : texts[field].trim()]);
  return {
    ...(Object.fromEntries(trimmed) as ShopTexts),
    orderPrefix: normalizeCodePrefix(texts.orderPrefix),
    quotePrefix: normalizeCodePrefix(texts.quotePrefix, "BJ"),
  };
}

const untouched = (texts: ShopTexts) => ({ opened: texts, texts, isReplaced: false });

/** The form over what the shop has by now: a text that was changed elsewhere replaces what was typed for it, the others stay. */
function follow({ opened, texts, isReplaced }: ReturnType<typeof untouched>, stored: ShopTexts) {
  const typed = FIELDS.filter((field) => texts[field] !== opened[field] && texts[field] !== stored[field]);
  const kept = typed.filter((field) => stored[field] === opened[field]);
  const followed = kept.length > 0 ? { ...stored, ...pickShopTexts(texts, kept) } : stored;
  return { opened: stored, texts: followed, isReplaced: isReplaced || kept.length < typed.length };
}

/** The shop's texts while they are edited. */
export function useShopForm() {
  const { settings, updateSettings, toast } = useApp();
  const stored = pickShopTexts(settings);
  const [form, setForm] = useState(() => untouched(stored));
  const { isSaving, save } = useSaving();
  const isDirty = form.texts !== form.opened;
  // While it saves, the settings show what was typed, and go back when it cannot be kept: the user has to try again.
  const isChanged = !isSaving && FIELDS.some((field) => form.opened[field] !== stored[field]);
  if (isChanged) setForm(follow(form, stored));

  const revert = () => setForm(({ opened }) => untouched(opened));

  return {
    texts: form.texts,
    isDirty,
    /** What was typed is gone, and the user has not gone on since. */
    isReplaced: form.isReplaced,
    isSaving,
    edit: (change: Partial<ShopTexts>) =>
      setForm(({ opened, texts }) => ({ opened, texts: { ...texts, ...change }, isReplaced: false })),
    revert,
    async submit() {
      if (!(await save(() => updateSettings(cleanShopTexts(form.texts))))) return;
      revert();
      toast("店铺信息已保存，新的单据与报价单将使用最新信息");
    },
  };
}

export type ShopForm = ReturnType<typeof useShopForm>;
