/*
 * Shows what was read from a design file as a slip of facts, then the words found in it, the
 * warnings and the points still to be confirmed, each only if there are some. It keeps no state
 * and changes nothing; its one button calls onGoOrder.
 */
import { Button } from "../../../ui/Button";
import type { DesignTask } from "../../answers/fileRecords";
import { Slip } from "../../slips/Slip";
import { Verdict } from "../../slips/Verdict";
import { Facts } from "./Facts";

interface DesignTaskCardProps {
  task: DesignTask;
  /** Opens order entry. */
  onGoOrder: () => void;
}

/** What a design file tells of a job, and what only the customer knows. */
export function DesignTaskCard({ task, onGoOrder }: DesignTaskCardProps) {
  const { fileName, designTypeLabel, widthMm, heightMm, sizeText, layerCount, textLayerCount, colorMode } = task;
  const { textLayers, warnings, missing } = task;
  // The size needs both measures; if one is 0 or absent, 需确认 stands instead. Without a colour mode
  // the entry is false and Facts drops it, so the layer counts come last and fill their line.
  return (
    <Slip icon="image" title={fileName} detail="设计稿任务">
      <Facts
        facts={[
          { label: "类型", value: designTypeLabel },
          { label: "成品尺寸", value: widthMm && heightMm ? `${widthMm}×${heightMm}mm` : "需确认" },
          { label: "画布 / DPI", value: sizeText, isLong: true },
          { label: "图层 / 文本层", value: `${layerCount} / ${textLayerCount}` },
          !!colorMode && { label: "颜色模式", value: colorMode },
        ]}
      />
      {textLayers.length > 0 && <p>图上文字：{textLayers.join("、")}</p>}
      {warnings.length > 0 && <p className="warn">注意：{warnings.join("；")}</p>}
      {missing.length > 0 && <Verdict tone="warn">开单前还要确认：{missing.join("、")}</Verdict>}
      <div className="slip-foot">
        <Button kind="primary" onClick={onGoOrder}>
          去开单页补工艺
        </Button>
      </div>
      <p className="slip-note">
        PSD 只读画布 / DPI / 图层 / 文本 / 缩略图；材料、工艺、数量、交期必须客户确认，助手不自动报价。
      </p>
    </Slip>
  );
}
