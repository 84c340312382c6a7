import { useEffect, useState } from "react";
import { accountNameOf } from "../core/accounts";
import { nowDateTime, todayDate } from "../core/basics/dates";
import {
  backdatedPayout,
  type CountedChange,
  dayOf,
  findCountedChange,
  isOfEarlierDay,
  isOfWholeDay,
  joinCountedChanges,
  type MoneyRecord,
  type Outcome,
  outcomeBy,
  refuseUnassigned,
  tellSums,
} from "../core/countedMoney";
import type { Money } from "../core/records/common";
import type { Account } from "../core/records/money";
import { useApp } from "../state/useApp";
import { EitherDialog } from "./EitherDialog";

/** What is to be saved, once it is known what becomes of the balances. */
export interface CountedAnswer<After> {
  record: After;
  /** Some of the money was there when its account was counted: nothing comes or goes now. */
  isKept: boolean;
  /** To be called as soon as the record is saved, or deleted. Never fails: the user is told. */
  settle: () => Promise<void>;
}

export type AskCounted = ReturnType<typeof useCountedQuestion>["askCounted"];

/** What a change does to balances that were counted since its day. */
export function tellKept({ kept, moved }: Outcome, accounts: readonly Account[]): string {
  const names = [...kept.keys()].flatMap((id) => (moved.has(id) ? [] : `「${accountNameOf(id, accounts)}」`)).join("");
  const steady = names && `${names}的余额不变：这是填余额以前的账`;
  if (kept.size === 0 || moved.size === 0) return steady;
  return [tellSums(moved, accounts), steady || "其余是填余额以前的账"].join("；");
}

/**
 * The same to staff, whose changes move every balance. Opening balances are the owner's to change: whoever takes money could
 * make the books agree with what is left.
 */
function tellStaff({ usual, either }: CountedChange, accounts: readonly Account[]): string {
  if (either ? either.isNow : usual.kept.size === 0) return "";
  const told = [
    tellSums((either?.staying ?? usual).all, accounts),
    `${either ? "如果是填账户余额以前收付的" : "这是填账户余额以前的账"}，余额不对就请店长到「资金账户」改当前余额`,
  ];
  return told.filter(Boolean).join("。");
}

/** What an old bill takes out of an account that was counted since: paid before the count, it was out of the balance already. */
function tellOldBill(before: MoneyRecord, after: MoneyRecord, accounts: readonly Account[]): string {
  if ("businessDate" in after) return "";
  const paid = tellSums(backdatedPayout(before, { ...after, updatedAt: nowDateTime() }, accounts), accounts);
  return paid && `${paid}：按现在付的算。填余额以前就付了的，请到「资金账户」改当前余额`;
}

/** As the log calls it. A new booking has no number yet. */
function nameOf(record: MoneyRecord | null | undefined): string {
  if (!record) return "";
  if ("code" in record) return record.code || ("category" in record ? record.category : "");
  return `${record.customerName}预存`;
}

/**
 * The counts before which old bills were paid, by the owner's answer: who moves in enters dozens of them in a row. On another day
 * one may as well be paid only then.
 */
const answeredOld = new Set<string>();
const countKey = ({ id, updatedAt }: Account) => `${id} ${updatedAt} ${todayDate()}`;

/** Whether it is a new expense or income from before the day of these counts, as that answer was about. */
const isOldBill = (before: MoneyRecord | null | undefined, after: MoneyRecord, counted: readonly Account[]) =>
  !before && "category" in after && counted.every(({ openingDate }) => dayOf(after) < openingDate);

/**
 * Keeps balances right that were counted since the day of a record, and asks where only the user knows on which side of the
 * count its money moved. Draw `countedQuestion` beside whatever saves the record; nothing is asked when one is deleted.
 */
export function useCountedQuestion() {
  const { accounts, isOwner, keepBalances, toast } = useApp();
  const [question, setQuestion] = useState<
    NonNullable<CountedChange["either"]> & { answer: (outcome?: Outcome) => void }
  >();
  // Whoever waits for the answer may outlive the question.
  useEffect(() => () => question?.answer(), [question]);

  const choose = async ({ usual, either }: CountedChange): Promise<Outcome | undefined> =>
    either ? new Promise((answer) => setQuestion({ ...either, answer })) : usual;

  const keep = async (kept: ReadonlyMap<string, Money>, name: string): Promise<boolean> => {
    try {
      await keepBalances(kept, name);
      return true;
    } catch {
      const names = [...kept.keys()].map((id) => `「${accountNameOf(id, accounts)}」`).join("");
      toast(`${names}的余额可能变了：请到「资金账户」核对，不对就改当前余额`, "error");
      return false;
    }
  };

  /** Nothing when the user wants to go back, or has to. Without a record after it, the one before is deleted. */
  const askCounted = async <After extends MoneyRecord | undefined>(
    before: MoneyRecord | null | undefined,
    after: After,
  ): Promise<CountedAnswer<After> | undefined> => {
    const refusal = after && refuseUnassigned(before, after, accounts);
    if (refusal) {
      toast(refusal, "error");
      return undefined;
    }
    const change = findCountedChange(before, after, accounts);
    const { usual, either } = change;
    if (!isOwner) {
      const told = tellStaff(change, accounts);
      const settle = async () => (told ? toast(told, "info") : undefined);
      return { record: (either?.staying ?? usual).record, isKept: false, settle };
    }
    const asked = either && after && isOldBill(before, after, either.accounts) ? either.accounts.map(countKey) : [];
    const isAnswered = asked.length > 0 && asked.every((key) => answeredOld.has(key));
    const outcome = isAnswered ? either?.following : await choose(change);
    if (!outcome) return undefined;
    if (outcome === either?.following) for (const key of asked) answeredOld.add(key);
    const { record, kept } = outcome as Outcome<After>;
    const settle = async () => {
      if (!(await keep(kept, nameOf(after ?? before)))) return;
      const told =
        kept.size > 0 ? tellKept(outcome, accounts) : before && after && tellOldBill(before, after, accounts);
      if (told && (!either || isAnswered)) toast(isAnswered ? `${told}，和刚才一样` : told, "info");
    };
    return { record, isKept: kept.size > 0, settle };
  };

  /** The same of several records whose money is one sum: asked once, and `told` once they are saved. */
  const askCountedTogether = async <After extends MoneyRecord>(
    changed: readonly (readonly [MoneyRecord | null, After])[],
  ) => {
    const refusal = changed.map(([before, after]) => refuseUnassigned(before, after, accounts)).find(Boolean);
    if (refusal) {
      toast(refusal, "error");
      return undefined;
    }
    const changes = changed.map(([before, after]) => findCountedChange(before, after, accounts));
    const whole = joinCountedChanges(changes);
    const outcome = isOwner ? await choose(whole) : (whole.either?.staying ?? whole.usual);
    if (!outcome) return undefined;
    const wasBefore = outcome === whole.either?.following;
    const answers = changes.map((change) => {
      const { record, kept } = outcomeBy(change, wasBefore) as Outcome<After>;
      return { record, settle: async () => void (isOwner && (await keep(kept, nameOf(record)))) };
    });
    if (!isOwner) return { answers, told: tellStaff(whole, accounts) };
    return { answers, told: whole.either ? "" : tellKept(outcome, accounts) };
  };

  /** Saves or deletes a record once that is answered. Gives false when the user wants to go back. */
  const withCounted = async <After extends MoneyRecord | undefined>(
    before: MoneyRecord | null | undefined,
    after: After,
    work: (record: After) => Promise<unknown>,
  ): Promise<boolean> => {
    const answered = await askCounted(before, after);
    if (!answered) return false;
    await work(answered.record);
    await answered.settle();
    return true;
  };

  /**
   * Asks the owner once about the money of many records that get an account. Gives whether it was there before the count, and
   * what to tell once that is done; nothing when the user wants to go back.
   */
  const askAssigned = async (changed: readonly (readonly [MoneyRecord, MoneyRecord])[]) => {
    const change = joinCountedChanges(changed.map(([before, after]) => findCountedChange(before, after, accounts)));
    if (!isOwner) return { wasBefore: undefined, told: tellStaff(change, accounts) };
    const outcome = await choose(change);
    return outcome && { wasBefore: outcome === change.either?.following, told: tellKept(outcome, accounts) };
  };

  const close = (outcome?: Outcome) => {
    setQuestion(undefined);
    question?.answer(outcome);
  };

  const countedQuestion = question && (
    <CountedQuestion {...question} tell={(sums) => tellSums(sums, accounts)} onChoose={close} />
  );
  return { askCounted, askCountedTogether, askAssigned, withCounted, countedQuestion };
}

interface CountedQuestionProps extends NonNullable<CountedChange["either"]> {
  tell: (sums: ReadonlyMap<string, Money>) => string;
  onChoose: (outcome?: Outcome) => void;
}

function CountedQuestion({
  accounts,
  following,
  staying,
  isOld,
  isNow,
  isPaidBack,
  isLowered,
  tell,
  onChoose,
}: CountedQuestionProps) {
  const [before, since] = isOld ? [following, staying] : [staying, following];
  const counted = accounts.map((account) => {
    const { name, openingDate } = account;
    if (!isOfEarlierDay(account)) return `「${name}」的余额是 ${openingDate} 填的`;
    return `「${name}」填的是 ${openingDate} 的${isOfWholeDay(account) ? "" : "期初"}余额`;
  });
  // Who enters the balance of an earlier day has paid some things between the two.
  const [date = "", ...otherDays] = new Set(accounts.map(({ openingDate }) => openingDate));
  const day = otherDays.length === 0 && accounts.every(isOfEarlierDay) ? date.slice("2000-".length) : "";
  const sidesOfDay = (holdsDay: boolean): [string, string] =>
    holdsDay ? [`${day} 或更早`, `${day} 以后`] : [`${day} 以前`, `${day} 或以后`];
  const [holdsDay = false, ...others] = new Set(accounts.map(isOfWholeDay));
  const sides: [string, string] = day && others.length === 0 ? sidesOfDay(holdsDay) : ["填余额以前", "填余额以后"];
  const [title, early, late] =
    (isPaidBack && ["供货商退钱了吗？", "当初就没付", "退了或抵了别的货款"]) ||
    (isLowered && ["少的钱退了吗？", "没退，是当初记错了", "退了"]) ||
    (["这笔钱是什么时候收付的？", ...sides] as const);
  return (
    <EitherDialog
      title={title}
      choices={[
        [late, since],
        [early, before],
      ]}
      prefersFirst={!isOld || isNow}
      onChoose={onChoose}
      onCancel={() => onChoose()}
    >
      <p>{`${counted.join("，")}。`}</p>
      <p>
        <b>{early}</b>
        {`：${tell(before.moved) || "余额不变"}。`}
      </p>
      <p>
        <b>{late}</b>
        {`：${tell(since.moved) || "余额不变"}。`}
      </p>
      {isPaidBack && <p className="muted">抵了别的货款的，再到那张进货单上记付款，选同一个账户，欠款和余额才对。</p>}
    </EitherDialog>
  );
}
