/*
 * Shows two sample requests as plan cards side by side, each with a view state of its own. Played
 * parses its request into a plan, and the card's callbacks replace that view as a whole: an answer
 * gives a refilled plan without drafts, generating turns the plan into drafts, and cancelling
 * empties the place of the card.
 */
import { useState } from "react";
import { customer } from "../../../core/records/samples/customer";
import { product } from "../../../core/records/samples/product";
import type { WritePlanView } from "../../answers/planRecords";
import { generateDrafts, markDraft } from "./planDrafts";
import { WritePlanCard } from "./WritePlanCard";
import { fillPlanFromReply, parseLocalWritePlan } from "./writePlan";

export const title = "写入计划";

/**
 * Both product names begin with KT板写真 and neither equals it, which is what the first request calls
 * its target.
 */
const RECORDS = {
  customers: [customer({ id: "c1", name: "启明小学" })],
  products: [
    product({ id: "p1", name: "KT板写真裱板", spec: "5mm" }),
    product({ id: "p2", name: "KT板写真空白板", spec: "" }),
  ],
  suppliers: [],
  accounts: [],
  expenses: [],
  userId: "",
};

const REQUESTS = [
  "新增货品「相纸8寸」，售价3.5元；把KT板写真的售价改成48",
  "新增供货商联众纸业，电话 13800000000；把启明小学的折扣改成九折，账期 30 天；删除客户启明小学",
];

/** Works as in the conversation: questions are answered, drafts made and taken over. */
export const Section = () => (
  <div className="row" style={{ alignItems: "flex-start" }}>
    {REQUESTS.map((request) => (
      <div key={request} style={{ width: 400 }}>
        <Played request={request} />
      </div>
    ))}
  </div>
);

function Played({ request }: { request: string }) {
  const [view, setView] = useState<WritePlanView | null>(() => {
    const plan = parseLocalWritePlan(request, RECORDS);
    return plan && { plan };
  });
  if (!view) return null;
  // The flag is true just for the step of the first draft; before there are drafts it is false.
  const apply = (stepId: string) => setView(markDraft(view, stepId, view.drafts?.[0]?.stepId === stepId));
  return (
    <WritePlanCard
      view={view}
      busy={false}
      onGenerate={() => setView(generateDrafts(view.plan, RECORDS))}
      onCancel={() => setView(null)}
      onAnswer={(text) => setView({ plan: fillPlanFromReply(view.plan, text, RECORDS) })}
      onApplyDraft={apply}
      onGoPage={apply}
    />
  );
}
