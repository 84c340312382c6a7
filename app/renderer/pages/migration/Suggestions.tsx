import type { ImportSuggestion } from "../../documents/imports/migration/suggestions";
import { Button } from "../../ui/Button";
import type { Migration } from "./useMigration";
import { labelOfField, SURE_ENOUGH } from "./wizard";

interface SuggestionsProps {
  migration: Migration;
  list: readonly ImportSuggestion[];
  isCached: boolean;
}

const toneOf = (confidence: number) => (confidence >= 80 ? "ok" : confidence >= SURE_ENOUGH ? "warn" : "muted");

/** What the service makes of the columns. The user decides. */
export const Suggestions = ({ migration, list, isCached }: SuggestionsProps) => (
  <section className="suggested" aria-label="AI 认列建议">
    <header className="row">
      <b>AI 认列建议</b>
      <small className="muted">{isCached ? "服务端缓存的回答" : "AI 回答"}</small>
      <span className="spacer" />
      {list.length > 0 && (
        <Button small disabled={migration.isWriting} onClick={migration.adoptSureOnes}>
          采纳全部 ≥60 分
        </Button>
      )}
    </header>
    <p className="note">只发送了表头与每列最多 3 个脱敏样例，没有上传整张表；建议仍需你逐条确认。</p>
    {list.length === 0 && <p>AI 没有给出可用的映射，可以继续用本地规则或手动选列。</p>}
    <ul>
      {list.map((suggestion, index) => (
        <li key={index} className="row">
          <span>{`${suggestion.header} → ${labelOfField(migration.wizard.kind, suggestion.field)}`}</span>
          <span className={toneOf(suggestion.confidence)}>{suggestion.confidence} 分</span>
          <Button small disabled={migration.isWriting} onClick={() => migration.dropSuggestion(suggestion, true)}>
            采纳
          </Button>
          <Button small kind="ghost" onClick={() => migration.dropSuggestion(suggestion)}>
            忽略
          </Button>
        </li>
      ))}
    </ul>
  </section>
);
