import { todayWithWeekday } from "../../../core/dates";
import { formatFixed } from "../../../core/numbers";
import type { Customer } from "../../../core/records/customer";
import { trimmed } from "../../../core/texts";
import { askAiOrderPicks } from "../../client/aiOperations";
import {
  addSynonymPicks,
  findNamedProducts,
  fittingBinding,
  papersIn,
  rankQuoteProducts,
} from "../../drafts/draftProducts";
import { buildOrderDraft, type OrderDraft } from "../../drafts/orderDraft";
import { isSoldByArea, sheetsOfCopy } from "../../drafts/orderMeasures";
import { isOrderDraftRevision, priceForNewCustomer, reviseOrderDraft } from "../../drafts/orderRevision";
import { parseOrderText } from "../../drafts/orderText";
import { findDraftCustomer } from "../../protocol/orderDrafts";
import { type AiRequest, replyWith } from "../aiAnswers";
import type { AskOptions } from "../askOptions";
import type { AssistantReply } from "../assistantReply";
import { draftedCustomer, offered, readPicks } from "./draftPicks";
import { orderDraftRisks } from "./orderRisks";

// "给晨光做一张 1.2米×2.4米 KT板": an order draft, which the user opens in order entry and saves there.

const OPEN_ORDERS = "本月未结的单据";
const EXAMPLE = "给小禾花店 做一张 1.2米×2.4米 KT板，覆膜，明天下午取";

const withRisks = (draft: OrderDraft, { data, asker }: AskOptions): OrderDraft =>
  data && asker ? { ...draft, risks: orderDraftRisks(draft, data, asker) } : draft;

const cannotMatch = (wanted: readonly string[]) =>
  wanted.length > 0
    ? replyWith(
        `你说的「${wanted.join("、")}」在货品档案里没找到对应项目。先去「货品管理」把这些项目建好（名称里带上这些词，比如「KT板」「覆膜」），我就能按需求给你出开单草稿。`,
        { route: "products", followups: ["货品几十种怎么一次录进去", OPEN_ORDERS] },
      )
    : replyWith(
        [
          "可以开单，告诉我要做什么就行，比如：",
          `「${EXAMPLE}」`,
          "客户、尺寸、工艺、交期能说的都说上，我照着填好草稿，你确认后自己点保存。",
        ].join("\n"),
        { followups: [EXAMPLE.replaceAll(" ", ""), OPEN_ORDERS] },
      );

/** Somebody else whose order the sentence names as well: nobody may think that it is drafted, too. */
function otherCustomer(order: string, customerName: string, customers: readonly Pick<Customer, "name">[]): string {
  const names = customers.map(({ name }) => trimmed(name)).filter((name) => name.length > 1 && name !== customerName);
  // 送给启明小学 tells where it goes.
  return (
    names.find((name) => order.replaceAll(`送给${name}`, " ").includes(`给${name}`) || order.includes(`${name}要`)) ??
    ""
  );
}

export async function answerOrderRequest(
  text: string,
  options: AskOptions,
  request: AiRequest,
): Promise<AssistantReply> {
  const { customers = [], products = [] } = options.data ?? {};
  const said = parseOrderText(text, { customerNames: customers.map(({ name }) => name) });
  const { customer, customerName } = draftedCustomer(said.customerName, customers);
  const wanted = [...said.materials, ...said.crafts];
  // 晨光设计 is a customer and orders no design.
  const order = text.replace(said.customerName, " ");
  const sheets = sheetsOfCopy(order);
  const ranked = rankQuoteProducts(products, customer, order, wanted);
  const fitting = sheets ? ranked.map((each) => fittingBinding(each, products, customer, sheets)) : ranked;
  const candidates = [...new Map(fitting.map((each) => [each.id, each])).values()];
  if (candidates.length === 0) return cannotMatch(wanted.length > 0 ? [...papersIn(order), ...wanted] : wanted);

  const body = { ...request, question: text, today: todayWithWeekday(), products: offered(candidates) };
  const answer = await readPicks(askAiOrderPicks(body), candidates);
  const picks =
    answer?.picks ?? findNamedProducts(candidates, order, wanted).map(({ id }) => ({ productId: id, qty: 1 }));
  const source = answer?.source ?? "local";
  const complete = addSynonymPicks(picks, candidates, wanted);
  const draft = withRisks(buildOrderDraft({ ...said, customerName }, candidates, complete, source), options);
  if (draft.items.length === 0) {
    return replyWith("这段需求我配不出可开单的项目，换个说法再试试。", { followups: [OPEN_ORDERS] });
  }
  const other = otherCustomer(order, customerName, customers);
  const sentences = [
    `开单草稿：${draft.items.length} 项，合计 ${formatFixed(draft.total)} 元。`,
    other && `一次只拟一家的单，「${other}」的请另外再说一遍。`,
    answer?.note,
    draft.deliveryText && `交期 ${draft.deliveryText}。`,
  ];
  return replyWith(sentences.filter(Boolean).join(" "), {
    followups: ["做一张1.2米×2.4米KT板", OPEN_ORDERS],
    source,
    orderDraft: draft,
  });
}

/** Corrects the last order draft; null when the sentence corrects nothing of it. */
export function answerOrderRevision(
  text: string,
  lastDraft: OrderDraft | null | undefined,
  options: AskOptions,
): AssistantReply | null {
  if (!lastDraft || !isOrderDraftRevision(text, lastDraft)) return null;
  const revised = reviseOrderDraft(lastDraft, text);
  if (revised === lastDraft) return null;
  const reply = (draft: OrderDraft, change: string) =>
    replyWith(`已把${change}。还是上一张开单草稿，确认后你自己点保存。`, {
      followups: ["交期改成后天上午", OPEN_ORDERS],
      orderDraft: withRisks(draft, options),
    });

  if (revised.customerName !== lastDraft.customerName) {
    const { customers = [], products = [] } = options.data ?? {};
    const draft = priceForNewCustomer(revised, products, {
      before: findDraftCustomer(lastDraft.customerName, customers),
      now: findDraftCustomer(revised.customerName, customers),
    });
    return reply(draft, `客户改成 ${draft.customerName}`);
  }
  const recounted = revised.items.find(({ copies }, index) => copies !== lastDraft.items[index]?.copies);
  if (recounted && recounted.copies > 1) return reply(revised, `「${recounted.name}」改成 ${recounted.copies} 份`);
  const isOtherQty = revised.items.some(({ qty }, index) => qty !== lastDraft.items[index]?.qty);
  const qty = revised.items.find(isSoldByArea)?.qty ?? "";
  return reply(revised, isOtherQty ? `数量改成 ${qty} 平米` : `交期改成 ${revised.deliveryText}`);
}
