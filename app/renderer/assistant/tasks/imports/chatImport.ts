import { messageOf } from "../../../core/basics/texts";
import { newCustomer } from "../../../core/customers";
import { keepHiddenFields } from "../../../core/figureRights";
import { tellRolledBack, tellWhoStays } from "../../../core/importRollback";
import { createBlankProduct } from "../../../core/products";
import { type CapKey, IMPORT_KIND_LABELS, type ImportKind } from "../../../core/vocabulary";
import { buildImportPreview } from "../../../documents/imports/migration/buildPreview";
import { autoMapColumns } from "../../../documents/imports/migration/columns";
import { newBatch, readBatches } from "../../../documents/imports/migration/importBatch";
import { readImportSheet } from "../../../documents/imports/migration/importTable";
import { IMPORT_KINDS, type ImportField } from "../../../documents/imports/migration/kinds";
import { usualOpeningDay } from "../../../documents/imports/migration/openingDay";
import type { ImportPreview } from "../../../documents/imports/migration/preview";
import type { AppStore } from "../../../state/appStore";
import { detectImportKind, missingRequiredColumns, refineImportMapping } from "./detectKind";
import type { ChatImportPreview } from "./importRecords";

// A sheet in the conversation: read and understood here, written as one batch when the user says so, and taken back the
// same way.

/**
 * Orders and debts come in as settled and approved as the sheet says, and balances put right what a drawer lacks: that is
 * for whoever runs the shop.
 */
const RIGHTS: Readonly<Record<ImportKind, CapKey>> = {
  customers: "manageCustomers",
  products: "manageProducts",
  suppliers: "viewPurchases",
  orders: "manageSettings",
  openingReceivable: "manageSettings",
  openingPrepay: "managePrepay",
  accountBalance: "manageSettings",
};

type Shop = Pick<
  AppStore,
  | "customers"
  | "products"
  | "suppliers"
  | "orders"
  | "purchases"
  | "prepays"
  | "accounts"
  | "ledger"
  | "users"
  | "currentUser"
  | "can"
  | "toast"
  | "bulkImport"
  | "rollbackImport"
>;

export const canImportKind = (kind: ImportKind, can: Shop["can"]) => can(RIGHTS[kind]);

/** Prepaid money is paid back, never taken back. */
export const canUndoImport = (kind: ImportKind, can: Shop["can"]) =>
  kind !== "openingPrepay" && can("deleteRecords") && canImportKind(kind, can);

/** How many records the import would write. */
export const importRecordCount = (plan: ImportPreview | undefined): number =>
  plan
    ? [
        ...[plan.customers, plan.products, plan.suppliers, plan.orders, plan.prepays],
        ...[plan.repayments, plan.accounts],
      ].reduce((count, records) => count + records.length, 0)
    : 0;

/** Every field of every kind: by their names the head of a sheet is found. */
function allFields(): ImportField[] {
  const fields = Object.values(IMPORT_KINDS).flatMap((kind) => kind.fields);
  return [...new Map(fields.map((field) => [`${field.key}|${field.label}`, field])).values()];
}

type Understood = Pick<ChatImportPreview, "kind" | "table" | "mapping" | "fileName">;

/** What the sheet would write; nothing for a kind that the user may not bring in. */
async function planFor({ kind, table, mapping, fileName }: Understood, shop: Shop): Promise<ImportPreview | undefined> {
  if (!canImportKind(kind, shop.can)) return undefined;
  const { customers, products, suppliers, orders, purchases, prepays, accounts, ledger, users, currentUser } = shop;
  const ctx = {
    ...{ customers, products, suppliers, orders, purchases, prepays, accounts, ledger, users },
    batches: await readBatches(),
    operatorId: currentUser?.id ?? "legacy-import",
    operatorName: currentUser?.name ?? "店长",
    sourceName: fileName,
    openingDate: usualOpeningDay(kind, shop, table),
    autoCreateCustomers: shop.can("manageCustomers"),
    // Whoever gives the assistant a book that went on, or a renamed copy, wants nothing twice.
    onlyNewOrders: true,
  };
  return withoutHiddenFields(await buildImportPreview({ kind, table, mapping, ctx }), shop);
}

/** Whoever may not see a field brings none in: a discount that nobody has agreed to would count in every order. */
function withoutHiddenFields(plan: ImportPreview, { can }: Shop): ImportPreview {
  const [noCustomer, noProduct] = [newCustomer(), createBlankProduct(0)];
  return {
    ...plan,
    customers: plan.customers.map((each) => keepHiddenFields("customer", each, noCustomer, can)),
    products: plan.products.map((each) => keepHiddenFields("product", each, noProduct, can)),
  };
}

const FEW_COLUMNS = 3;

/** Reads a sheet and tells what it holds. Fails with a message for the user. */
export async function readChatImport(file: File, shop: Shop): Promise<ChatImportPreview> {
  const table = await readImportSheet(file, allFields(), shop.customers);
  const detections = detectImportKind(table.headers);
  const [best] = detections;
  if (!best) throw new Error("没认出这张表里是什么数据");
  const { kind } = best;
  const isDoubtful = best.missingRequired.length > 0 || best.mapped < FEW_COLUMNS;
  const { mapping, isChanged } = isDoubtful
    ? await refineImportMapping(kind, table, best.mapping).catch(() => ({ mapping: best.mapping, isChanged: false }))
    : { mapping: best.mapping, isChanged: false };
  const understood = { kind, table, mapping, fileName: file.name };
  return {
    ...understood,
    plan: await planFor(understood, shop),
    detections,
    status: "preview",
    sourceNote: isChanged ? "AI 认列已参考" : "",
    error: "",
    progress: "",
  };
}

/** The sheet taken for another kind. */
export async function changeImportKind(
  preview: ChatImportPreview,
  kind: ImportKind,
  shop: Shop,
): Promise<ChatImportPreview> {
  const mapping = autoMapColumns(preview.table.headers, IMPORT_KINDS[kind].fields);
  const understood = { ...preview, kind, mapping };
  return { ...understood, plan: await planFor(understood, shop), error: "", sourceNote: "" };
}

/** The card in the conversation that shows the import; null once it is gone. */
export interface ImportCard {
  read(): ChatImportPreview | null;
  change(changes: Partial<ChatImportPreview>): void;
}

const PROGRESS_MS = 100;

/** Shows the newest progress a few times a second: thousands of records report one by one. */
function createReporter(card: ImportCard) {
  let shown = 0;
  return ({ label, done, total }: { label: string; done: number; total: number }) => {
    if (Date.now() - shown < PROGRESS_MS) return;
    shown = Date.now();
    card.change({ progress: `${label} ${done}/${total}` });
  };
}

/** What has changed in the ledger since the sheet was read; nothing when the preview still holds. */
async function findChangedPlan(preview: ChatImportPreview, shop: Shop): Promise<ImportPreview | undefined> {
  // Balances are written as they were shown.
  if (preview.kind === "accountBalance") return undefined;
  const plan = await planFor(preview, shop);
  return importRecordCount(plan) === importRecordCount(preview.plan) ? undefined : plan;
}

/** Writes the import. One that broke off goes on with the same batch, so that nothing comes twice. */
export async function confirmImport(card: ImportCard, shop: Shop): Promise<void> {
  const preview = card.read();
  if (preview?.status !== "preview" || !preview.plan) return;
  const { kind, mapping, plan } = preview;
  const { toast } = shop;
  if (!canImportKind(kind, shop.can)) {
    return toast(`当前账号没有导入「${IMPORT_KIND_LABELS[kind]}」的权限，请让店长操作`, "error");
  }
  const missing = missingRequiredColumns(kind, mapping);
  if (missing.length > 0) return toast(`还缺必填列：${missing.join("、")}，请到「数据迁移」页手动认列`, "error");
  if (importRecordCount(plan) === 0) {
    return toast("没有可写入的新记录（可能都已在档案里），没有改动任何数据", "info");
  }
  card.change({ status: "importing", error: "", progress: "准备写入…" });
  let batch = preview.batch;
  try {
    const changed = batch ? undefined : await findChangedPlan(preview, shop);
    if (changed) {
      const error = "账本在这张表读入之后有了变化，预览已更新。请核对后再点一次「确认导入」。";
      return card.change({ status: "preview", progress: "", plan: changed, error });
    }
    batch ??= newBatch(plan, shop.currentUser?.name ?? "店长");
    card.change({ batch });
    const { created, failed, errors } = await shop.bulkImport({ ...plan, batch }, createReporter(card));
    card.change({ status: "done", progress: "", result: { created, failed, errors } });
    const failures = failed > 0 ? `，失败 ${failed} 条` : "";
    toast(`导入完成：写入 ${created} 条${failures}`, failed > 0 ? "error" : "success");
  } catch (error) {
    const reason = messageOf(error);
    card.change({
      status: "preview",
      progress: "",
      error: `本次导入中断：${reason}。再点「确认导入」会接着写完，已写入的不会重复；也可以撤销。`,
    });
    toast("导入中断，数据可能只写入了一部分；可以接着导入或撤销", "error");
  }
}

/** Takes the import back, as far as nothing stands against it. */
export async function undoImport(card: ImportCard, shop: Shop): Promise<void> {
  const batch = card.read()?.batch;
  if (!batch) return;
  const { accounts, toast } = shop;
  try {
    const { deleted, retained, status } = await shop.rollbackImport(batch.id);
    if (status === "rolledBack") {
      card.change({ status: "rolledback", error: "" });
      return toast(tellRolledBack(batch, deleted, accounts), "success");
    }
    const kept = `保留 ${retained.length} 条`;
    card.change({
      status: "rollbackpartial",
      error: `撤销未完成：已删除 ${deleted} 条，${kept}；可再次点「撤销本次导入」重试${tellWhoStays(retained, shop.customers)}`,
    });
    const isPartial = status === "partial";
    toast(isPartial ? `撤销未完成：已删除 ${deleted} 条，${kept}，可重试` : `撤销失败：${kept}，请稍后重试`, "error");
  } catch (error) {
    toast(`撤销失败：${messageOf(error)}`, "error");
  }
}
