import { formatFixed, rateDiscount, roundMoney, roundWhole, toCents } from "../../core/basics/numbers";
import type { Product } from "../../core/records/product";
import { type FileRole, fileRoleLabel } from "../fileRoles";
import { findPageOverlaps, unusedFiles } from "../items/fileUses";
import type { ExtractFileRef, NoteConflict, WorkItem } from "../items/workItem";
import type { MatchStatus } from "../matching/archiveMatch";
import { productQtyOf } from "../matching/extractDraft";

// The last look at the checked lines before order entry gets them. It finds and tells; it changes no number.

export interface ReviewIssue {
  code: string;
  /** `block` stops the hand-over. */
  level: "block" | "warn";
  message: string;
  itemId?: string;
  fileId?: string;
  /** The finding has a tick of its own. */
  requiresAck?: boolean;
}

export interface HandoffReview {
  issues: ReviewIssue[];
  blocks: ReviewIssue[];
  warnings: ReviewIssue[];
  canProceed: boolean;
  /** False while a price is open. */
  showFinalTotal: boolean;
  totalCents: number | null;
  approvalRequired: boolean;
  costCents: number | null;
  marginBp: number | null;
}

type ReviewedFile = Pick<ExtractFileRef, "id" | "fileName" | "role" | "pageCount">;

export interface HandoffInput {
  /** "散客" for a walk-in. */
  customerName: string;
  customerStatus: MatchStatus;
  items: readonly WorkItem[];
  files: readonly ReviewedFile[];
  conflicts: readonly NoteConflict[];
  resolvedConflictIds: readonly string[];
  pageOverlapConfirmed: boolean;
  /** Printed on the customer's document. */
  documentTotalCents?: number | null;
  /** Percent of the price that the customer pays. */
  discountRate?: number;
  /** What the customer pays for all lines; absent: their sum at that rate. */
  askedCents?: number;
  /** Basis points. */
  maxDiscountBp?: number;
  approvalAmountCents?: number;
  approvalRowLimit?: number;
  duplicateMessage?: string | null;
  allowCostProfit?: boolean;
  costCents?: number | null;
  minMarginBp?: number | null;
}

/** Cents by which sums may differ. */
const TOLERANCE = 1;

const yuan = (cents: number) => formatFixed(cents / 100);
const issue = (level: ReviewIssue["level"], code: string, message: string, more: Partial<ReviewIssue> = {}) => ({
  code,
  level,
  message,
  ...more,
});
const sumAmounts = (items: readonly WorkItem[]) => items.reduce((sum, { amountCents }) => sum + (amountCents ?? 0), 0);
const isUnpriced = ({ priceStatus, unitPriceCents }: WorkItem) => priceStatus !== "ok" || !((unitPriceCents ?? 0) > 0);

export function reviewHandoff(input: HandoffInput): HandoffReview {
  const { items, files, approvalAmountCents = 500_000, approvalRowLimit = 10, maxDiscountBp = 9000 } = input;
  const { discountRate = 100, allowCostProfit = false, costCents = null } = input;
  const lineTotal = sumAmounts(items);
  const showFinalTotal = !items.some(isUnpriced);
  const isBelowFloor = discountRate < maxDiscountBp / 100;
  const approvalRequired = lineTotal >= approvalAmountCents || items.length >= approvalRowLimit || isBelowFloor;
  const cost = allowCostProfit ? costCents : null;
  const { askedCents: asked = lineTotal - toCents(rateDiscount(lineTotal / 100, discountRate)) } = input;
  const marginBp = cost !== null && asked > 0 ? marginOf(asked, cost) : null;

  const found: (ReviewIssue | false | null | undefined | "")[] = [
    ...conflictIssues(input),
    customerIssue(input),
    ...items.flatMap((item, index) => itemIssues(item, index, files)),
    showFinalTotal && totalIssue(lineTotal, input.documentTotalCents),
    isBelowFloor &&
      issue(
        "warn",
        "discount_below_floor",
        `客户折扣 ${discountRate} 折低于本店折扣下限 ${maxDiscountBp / 100} 折，需要审批或调整。`,
      ),
    marginIssue(marginBp, input.minMarginBp),
    approvalRequired &&
      issue(
        "warn",
        "approval_required",
        `这一单触发审批（金额 ≥ ¥${yuan(approvalAmountCents)} / 行数 ≥ ${approvalRowLimit} / 折扣低于下限），带入后仍需按现有审批流程处理，不能绕过。`,
      ),
    input.duplicateMessage && issue("warn", "duplicate_order", input.duplicateMessage),
    overlapIssue(input),
    unusedIssue(input),
    ...bidIssues(items),
  ];
  const issues = found.filter((each): each is ReviewIssue => Boolean(each));
  const blocks = issues.filter(({ level }) => level === "block");
  return {
    issues,
    blocks,
    warnings: issues.filter(({ level }) => level === "warn"),
    canProceed: blocks.length === 0,
    showFinalTotal,
    totalCents: showFinalTotal ? lineTotal : null,
    approvalRequired,
    costCents: cost,
    marginBp,
  };
}

const conflictIssues = ({ conflicts, resolvedConflictIds }: HandoffInput) =>
  conflicts
    .filter(({ id }) => !resolvedConflictIds.includes(id))
    .map(({ itemId }) =>
      issue("block", "note_conflict", "说明与文件有冲突还没选择，请先在上方选择「按说明 / 按文件」。", { itemId }),
    );

function customerIssue({ customerName, customerStatus }: HandoffInput) {
  if (!customerName.trim()) return issue("block", "customer_missing", "客户未填，不能带入开单。");
  if (customerStatus === "ambiguous") {
    const message = "客户匹配到多个档案，请先选择是哪一家（不自动新建）。";
    return issue("block", "customer_ambiguous", message);
  }
  if (customerStatus === "matched") return null;
  const message = "客户档案里没有匹配到，将按你填写的客户名带入；不会自动新建客户。";
  return issue("warn", "customer_unmatched", message);
}

function itemIssues(item: WorkItem, index: number, files: readonly ReviewedFile[]): ReviewIssue[] {
  const { id: itemId, name, productId, productCandidates, qty, unitPriceCents, amountCents, priceStatus } = item;
  const line = `第 ${index + 1} 项${name ? `「${name}」` : ""}`;
  const issues: ReviewIssue[] = [];
  const add = (level: ReviewIssue["level"], code: string, text: string) =>
    issues.push(issue(level, code, line + text, { itemId }));

  if (!productId && productCandidates.length === 0) {
    add("warn", "product_missing", "货品档案里没匹配到，带入后请在开单页选货品。");
  }
  if (!productId && productCandidates.length > 1) {
    add("warn", "product_ambiguous", "命中多个货品档案，请确认后再带入。");
  }
  if (priceStatus === "pending") {
    add("warn", "price_pending", "待定价；这一单不显示最终合计，带入后请在开单页补价。");
  } else if (isUnpriced(item)) {
    add("block", "price_missing", "没有价目，请选择：建价目 / 用相近价 / 留空待定价。");
  }
  if (!(qty !== null && qty > 0)) add("block", "qty_missing", "数量未填或为 0，不能带入开单。");
  else if (unitPriceCents && amountCents !== null) {
    const computed = roundWhole(qty * unitPriceCents);
    if (Math.abs(computed - amountCents) > TOLERANCE) {
      add(
        "warn",
        "amount_mismatch",
        `金额与单价×数量不一致（按单价算 ${yuan(computed)} 元），请核对；系统不会替你改数。`,
      );
    }
  }
  return [...issues, ...sourceIssues(item, line, files)];
}

const UNLIKELY_SOURCES: readonly FileRole[] = ["reference", "finished", "other"];
const SUSPECT_LABELS: Partial<Record<FileRole, string>> = { finished: "成品图" };

function sourceIssues(item: WorkItem, line: string, files: readonly ReviewedFile[]): ReviewIssue[] {
  const { id: itemId, needsSource, fileUses } = item;
  if (!needsSource) return [];
  if (files.length > 0 && fileUses.length === 0) {
    const hint = "装订 / 封标 / U 盘 / 档案袋等服务或实物项才可没有文件。";
    return [issue("block", "source_file_missing", `${line}需要源文件，但还没有指定；${hint}`, { itemId })];
  }
  return fileUses.flatMap(({ fileId, pageFrom, pageTo }) => {
    const file = files.find(({ id }) => id === fileId);
    if (!file) return [];
    const { fileName, role, pageCount = 0 } = file;
    const about = (level: ReviewIssue["level"], code: string, text: string) =>
      issue(level, code, line + text, { itemId, fileId });
    const pages = [pageFrom, pageTo].filter((page) => page !== null);
    return [
      UNLIKELY_SOURCES.includes(role) &&
        about(
          "warn",
          "source_role_suspect",
          `引用的「${fileName}」是${SUSPECT_LABELS[role] ?? fileRoleLabel(role)}，请确认是否真的用于制作。`,
        ),
      pages.some((page) => page < 1) &&
        about("block", "page_range_invalid", "的页范围无效，请填写从第 1 页开始的页码。"),
      pageTo !== null &&
        pageTo < (pageFrom ?? 1) &&
        about("block", "page_range_invalid", "的页范围结束页小于起始页，请核对。"),
      pageCount > 0 &&
        Math.max(0, ...pages) > pageCount &&
        about("warn", "page_range_exceeds", `的页范围超过文件页数（共 ${pageCount} 页），请核对。`),
    ].filter((each) => each !== false);
  });
}

function totalIssue(lineTotal: number, documentTotal: number | null = null) {
  if (!documentTotal || Math.abs(lineTotal - documentTotal) <= TOLERANCE) return null;
  return issue(
    "warn",
    "total_mismatch",
    `明细合计 ${yuan(lineTotal)} 元与单据合计 ${yuan(documentTotal)} 元不一致，请核对；系统不会替你改数。`,
  );
}

const marginOf = (total: number, cost: number) => Math.round(((total - cost) / total) * 10_000);

const inPercent = (basisPoints: number) => `${formatFixed(basisPoints / 100, 1)}%`;

function marginIssue(marginBp: number | null, floor: number | null = null) {
  if (marginBp === null || floor === null || marginBp >= floor) return null;
  return issue(
    "warn",
    "margin_below_floor",
    `毛利 ${inPercent(marginBp)} 低于本店红线 ${inPercent(floor)}，允许店主覆盖但会留痕。`,
  );
}

function overlapIssue({ items, files, pageOverlapConfirmed }: HandoffInput) {
  const overlaps = findPageOverlaps(items, files);
  if (overlaps.length === 0) return null;
  const list = overlaps
    .slice(0, 3)
    .map(({ aLabel, bLabel, fileName }) => `${aLabel} / ${bLabel}（${fileName}）`)
    .join("、");
  return pageOverlapConfirmed
    ? issue("warn", "page_overlap", `已确认重复使用这些页：${list}。`, { requiresAck: true })
    : issue("block", "page_overlap", `页范围重叠：${list}。确认要重复使用这些页才放行。`, { requiresAck: true });
}

function unusedIssue({ items, files }: HandoffInput) {
  const names = unusedFiles(items, files).map(({ fileName }) => fileName);
  return names.length > 0 && issue("warn", "file_unused", `这份文件还没用上：${names.join("、")}。`);
}

/** Bids are bound and sealed, and both are easily forgotten. */
function bidIssues(items: readonly WorkItem[]) {
  if (!items.some(({ groupLabel, name }) => `${groupLabel} ${name}`.includes("标书"))) return [];
  const isBound = items.some(({ groupKey, name }) => groupKey === "binding" || name.includes("装订"));
  const isSealed = items.some(
    ({ groupKey, name }) => groupKey === "ad" || groupKey === "other" || /封标|封套/.test(name),
  );
  return [
    !isBound &&
      issue("warn", "bid_missing_binding", "标书通常还需要装订（胶装 / 骑马钉 / 铁圈），是否遗漏？系统不会自动补价。"),
    !isSealed && issue("warn", "bid_missing_seal", "标书通常还需要封标 / 封套，是否遗漏？系统不会自动补价。"),
  ];
}

export interface ProfitInput {
  items: readonly Pick<WorkItem, "productId" | "qty" | "pieceSqm" | "unit">[];
  products: readonly Pick<Product, "id" | "cost" | "unit">[];
  totalCents: number | null;
  allowCostProfit: boolean;
  minMarginBp?: number | null;
}

/** What the lines cost the shop and leave it; null for whom that is hidden, and where no cost is known. */
export function costAndMargin({ items, products, totalCents, allowCostProfit, minMarginBp = null }: ProfitInput) {
  if (!allowCostProfit || !totalCents || totalCents <= 0) return null;
  const costs = items.flatMap((item) => {
    const product = products.find(({ id }) => id === item.productId);
    const cost = roundMoney((product?.cost ?? 0) * (productQtyOf(product, item).productQty ?? 1));
    return item.qty !== null && item.qty > 0 && cost > 0 ? [toCents(cost * item.qty)] : [];
  });
  if (costs.length === 0) return null;
  const costCents = costs.reduce((sum, cost) => sum + cost, 0);
  const marginBp = marginOf(totalCents, costCents);
  return { costCents, marginBp, belowFloor: minMarginBp !== null && marginBp < minMarginBp };
}
