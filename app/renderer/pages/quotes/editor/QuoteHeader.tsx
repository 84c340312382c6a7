import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { DateInput } from "../../../ui/DateInput";
import { changeDate } from "./quoteForm";
import type { QuoteEditor } from "./useQuoteForm";
import type { QuoteSaving } from "./useSaveQuote";

interface QuoteHeaderProps {
  editor: QuoteEditor;
  saving: QuoteSaving;
  onBlank: () => void;
}

/** Number, dates and writer of the quote, and what can be done with it as a whole. */
export function QuoteHeader({ editor: { form, change }, saving, onBlank }: QuoteHeaderProps) {
  const { currentUser } = useApp();
  return (
    <header className="page-bar">
      <div>
        <span>报价单号</span>
        <b className="num">
          <Code code={form.code} {...saving} />
        </b>
      </div>
      <div>
        <span>报价日期</span>
        <DateInput
          className="small"
          label="报价日期"
          value={form.date}
          onChange={(date) => change((current) => changeDate(current, date))}
        />
      </div>
      <div>
        <span>有效期至</span>
        <DateInput
          optional
          className="small"
          label="有效期至"
          value={form.validUntil}
          onChange={(validUntil) => change((current) => ({ ...current, validUntil }))}
        />
      </div>
      <div>
        <span>业务人员</span>
        <b>{currentUser?.name}</b>
      </div>
      <div className="page-bar-end">
        {form.stored && <span className="tag info">修改中</span>}
        <Button small kind="ghost" icon="plus" onClick={onBlank}>
          新建空白
        </Button>
      </div>
    </header>
  );
}

type CodeProps = Pick<QuoteSaving, "codeError" | "isNumbering" | "retryCode"> & { code: string };

function Code({ code, codeError, isNumbering, retryCode }: CodeProps) {
  if (code) return code;
  if (isNumbering) return "正在生成...";
  if (!codeError) return <span>保存时自动生成</span>;
  return (
    <Button kind="link" title={codeError} onClick={retryCode}>
      取号失败，点此重试
    </Button>
  );
}
