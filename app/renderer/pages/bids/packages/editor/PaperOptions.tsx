/*
 * Edits the two groups of options that a package carries, what goes into the full package and how
 * it is printed. Both are resolved from the draft on each draw, and a change writes the resolved
 * group back through `set` with the new value laid over it. No copy is kept here, so the boxes,
 * the summary and the tips follow the draft. Whether the package has a contract decides if that
 * choice can be made at all.
 */
import type { BidExportOptions, BidPackage, BidPrintOptions } from "../../../../core/records/bids";
import { packageContracts } from "../../../../documents/bids/contracts";
import {
  printOptionsSummary,
  printOptionTips,
  resolveExportOptions,
  resolvePrintOptions,
} from "../../../../documents/bids/options";
import { Button } from "../../../../ui/Button";
import { Card } from "../../../../ui/Card";
import { SelectField } from "../../../../ui/SelectField";
import { TextField } from "../../../../ui/TextField";
import type { PackageAction } from "./useSavePackage";

interface PaperOptionsProps {
  draft: BidPackage;
  set: (fields: Partial<BidPackage>) => void;
  /** The quotes alone, as Word. */
  onQuotesWord: () => void;
  /**
   * Any running action disables the Word button, but its label changes only for "quotesWord".
   */
  busy: PackageAction | null;
}

/**
 * Each name is both the key read from the resolved options and the key that `setContents` writes.
 * `as const` keeps the names literal, without which `contents[name]` would not type-check.
 */
const CONTENTS = [
  ["cover", "封面"],
  ["toc", "目录（页码）"],
  ["certs", "证照页"],
  ["watermark", "证照水印"],
  ["contract", "合同（主合同 + 补充协议）"],
] as const;

/**
 * Only the yes-or-no options are here. Colour and quality are picked from named values and have
 * select fields below.
 */
const PRINT_CHOICES = [
  ["numberPages", "带页码"],
  ["duplex", "双面打印"],
  ["binding", "需要装订"],
] as const;

/** What the full package holds, and how it is printed. */
export function PaperOptions({ draft, set, busy, onQuotesWord }: PaperOptionsProps) {
  // The draft may hold no options at all, so the boxes are drawn from the resolved ones.
  const contents = resolveExportOptions(draft);
  const print = resolvePrintOptions(draft);
  const hasContracts = packageContracts(draft).length > 0;
  // `fields` is spread last so that the new value wins over the resolved one. Without contracts,
  // unticking the cover stores `cover: false` with the other options but no `contract` key; with a
  // contract, its present value is stored too.
  const setContents = (fields: Partial<BidExportOptions>) => {
    const { contract, ...others } = contents;
    // Whether contracts go along is not decided before there is one: the first would be left out without a word.
    set({ exportOptions: { ...others, ...(hasContracts && { contract }), ...fields } });
  };
  // Stores the whole resolved group and not just the changed field, so that a first change also
  // fixes the values shown beside it.
  const setPrint = (fields: Partial<BidPrintOptions>) => set({ printOptions: { ...print, ...fields } });

  // The watermark text is read from the draft's own options and falls back to an empty field,
  // where the placeholder can show. A project name of nothing but spaces counts as none there and
  // gives 《本项目》. The print tips get the contract choice only together with `hasContracts`, so they
  // do not speak of contracts that the package lacks.
  return (
    <div className="bid-pane">
      <Card
        title="出包选项"
        actions={
          <Button small disabled={busy !== null} onClick={onQuotesWord}>
            {busy === "quotesWord" ? "生成中…" : "三家报价 Word"}
          </Button>
        }
      >
        <div className="checks">
          {CONTENTS.map(([name, label]) => {
            // The resolved option may be on while there is no contract yet. The box is then shown
            // unticked and disabled, but the stored choice is left alone.
            const isMissing = name === "contract" && !hasContracts;
            return (
              <label key={name} className="check">
                <input
                  type="checkbox"
                  disabled={isMissing}
                  checked={contents[name] && !isMissing}
                  onChange={({ target }) => setContents({ [name]: target.checked })}
                />
                {label}
              </label>
            );
          })}
        </div>
        {contents.watermark && (
          <TextField
            label="水印文案"
            maxLength={40}
            placeholder={`留空按「仅供《${draft.projectName.trim() || "本项目"}》比价使用，他用无效」`}
            value={draft.exportOptions?.watermarkText ?? ""}
            onChange={(watermarkText) => setContents({ watermarkText })}
          />
        )}
        <p className="note">
          完整包顺序：封面 → 目录 → 三家报价单 → 证照页 → 合同，A4 竖版、右下角自动页码；Word
          版用于客户要改文字，盖章稿仍以 PDF 为准。
        </p>
      </Card>
      <Card title="打印设置" actions={<small>打印后由各报价单位盖章 → 扫描成 PDF 发客户</small>}>
        <p className="muted">{printOptionsSummary(print)}</p>
        <div className="bid-print">
          <SelectField label="配色" value={print.color} onChange={(color) => setPrint({ color })}>
            <option value="color">彩色</option>
            <option value="mono">黑白</option>
          </SelectField>
          <SelectField label="质量" value={print.quality} onChange={(quality) => setPrint({ quality })}>
            <option value="standard">标准</option>
            <option value="high">高清</option>
          </SelectField>
          {PRINT_CHOICES.map(([name, label]) => (
            <label key={name} className="check">
              <input
                type="checkbox"
                checked={print[name]}
                onChange={({ target }) => setPrint({ [name]: target.checked })}
              />
              {label}
            </label>
          ))}
        </div>
        <ul>
          {printOptionTips(print, contents.certs, contents.contract && hasContracts).map((tip) => (
            <li key={tip}>{tip}</li>
          ))}
        </ul>
        <p className="note">
          打印时选「实际大小 / 100%」，不要选「适应页面」；先打一份样张核对分页与页码，再盖章扫描。
        </p>
      </Card>
    </div>
  );
}
