import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import type { ArchiveMatch, Clarification, CustomerMatch, ItemMatch } from "./archiveMatch";
import { matchExtractCustomer } from "./customerMatch";
import type { MappedOrder } from "./mappedOrder";
import { matchExtractItem } from "./productMatch";

interface Finding {
  warnings: string[];
  questions: Clarification[];
}

const questionOf = (
  about: Pick<Clarification, "target" | "itemIndex" | "title" | "question">,
  candidates: Clarification["candidates"] = [],
): Clarification => ({ ...about, candidates, allowCustom: true });

function customerFinding({ status, extractedName, candidates }: CustomerMatch): Finding {
  if (status === "matched") return { warnings: [], questions: [] };
  if (status === "ambiguous") {
    const known = candidates.map(({ customerId: id, name: label, confidence, reason }) => ({
      id,
      label,
      confidence,
      reason,
    }));
    const question = `「${extractedName}」对应哪一家客户？`;
    return {
      warnings: ["客户名命中多个档案，需要确认；未确认前不套专属价"],
      questions: [questionOf({ target: "customer", title: "客户档案匹配", question }, known)],
    };
  }
  const [warning, question] = extractedName
    ? ["客户档案里没有匹配到，只能生成「新建客户草稿」，客户确认后才建档", `「${extractedName}」是新客户吗？`]
    : ["没有识别到客户名称，需要客户确认", "这份单据的客户是谁？"];
  return { warnings: [warning], questions: [questionOf({ target: "customer", title: "客户确认", question })] };
}

function itemFinding(match: ItemMatch): Finding {
  const { index, extractedName, status, candidates, priceConflict, priceSource } = match;
  const line = `第 ${index + 1} 行`;
  const finding: Finding = { warnings: [], questions: [] };
  if (status !== "matched") {
    finding.warnings.push(
      status === "ambiguous"
        ? `${line}「${extractedName}」命中多个货品档案，需要确认`
        : `${line}「${extractedName}」没有匹配到货品，需要手工选货品`,
    );
    const question = `「${extractedName}」对应本店哪个货品？`;
    const known = candidates.map(({ productId: id, name, spec, confidence, reason }) => ({
      id,
      label: spec ? `${name}（${spec}）` : name,
      confidence,
      reason,
    }));
    finding.questions.push(questionOf({ target: "item", itemIndex: index, title: `${line}货品`, question }, known));
  }
  const { documentUnitPrice, archiveUnitPrice } = match;
  if (priceConflict) {
    finding.warnings.push(`${line}文件单价 ${documentUnitPrice} 与档案价 ${archiveUnitPrice} 不一致，需要确认`);
  } else if (priceSource === "archive") {
    finding.warnings.push(`${line}缺单价，已按档案价 ${archiveUnitPrice} 建议，需确认`);
  }
  return finding;
}

/** Looks for the order's customer and products among the shop's own. */
export function matchArchive(
  order: MappedOrder,
  customers: readonly Customer[],
  products: readonly Product[],
): ArchiveMatch {
  const { customer, match } = matchExtractCustomer(order.customerName.value, customers);
  const isSure = match.status === "matched";
  const items = order.items.map((item, index) => matchExtractItem(item, index, products, customer, isSure));
  const findings = [customerFinding(match), ...items.map(itemFinding)];

  const lacks: readonly [word: string, isMissing: boolean][] = [
    ["客户", !isSure],
    ["货品", items.some(({ status }) => status !== "matched")],
    ["规格", order.items.some(({ spec }) => spec.value === null)],
    ["数量", order.items.some(({ quantity }) => quantity.value === null)],
    ["单价", items.some(({ priceSource }) => priceSource === "none")],
    ["交期", order.deliveryDate.value === null],
  ];
  const missing = lacks.flatMap(([word, isMissing]) => (isMissing ? word : []));
  return {
    customer: match,
    items,
    missing,
    warnings: [...new Set([...order.warnings, ...findings.flatMap(({ warnings }) => warnings)])],
    clarifications: findings.flatMap(({ questions }) => questions),
    needsClarification: missing.length > 0 || items.some(({ priceConflict }) => priceConflict),
    ...(match.status === "missing" &&
      match.extractedName && {
        newCustomerDraft: {
          name: match.extractedName,
          reason: "客户档案未命中，仅生成草稿名称；客户确认后才建档案",
        },
      }),
    parser: "rule",
  };
}
