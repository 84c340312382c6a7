/*
 * Shows the sample answers side by side at widths of 370 and 490, to compare how the cards fit.
 * The control picks a sample, and the handlers do no more than write what they were given into one
 * line of text. The sample shop is provided as the app's context because a chart of takings reads
 * its settings from there.
 */
import { useState } from "react";
import { AppContext } from "../../../state/useApp";
import { SegmentedControl } from "../../../ui/SegmentedControl";
import { AnswerBlocks } from "./AnswerBlocks";
import { BLOCK_SAMPLES, readSample, SAMPLE_DRAFTS } from "./blocks.samples";
import { SAMPLE_SHOP } from "./sampleShop";

export const title = "助手回答的卡片";

type SampleName = keyof typeof BLOCK_SAMPLES;
const NAMES = Object.keys(BLOCK_SAMPLES) as SampleName[];

export function Section() {
  const [name, setName] = useState<SampleName>("各种卡片");
  const [told, setTold] = useState("还没有点过任何按钮");
  // tell("下载")("a1") writes 下载："a1". It returns nothing, which a confirming card takes as success,
  // so its finished state can be seen here.
  const tell = (what: string) => (value: unknown) => setTold(`${what}：${JSON.stringify(value)}`);
  return (
    <AppContext.Provider value={SAMPLE_SHOP}>
      <div className="row">
        <SegmentedControl
          value={name}
          options={NAMES.map((each) => ({ value: each, label: each }))}
          onChange={setName}
        />
        <output className="muted">{told}</output>
      </div>
      <div className="row" style={{ alignItems: "flex-start", gap: "2rem" }}>
        {[370, 490].map((width) => (
          <div key={`${name}${width}`} style={{ width }}>
            <AnswerBlocks
              blocks={readSample(name)}
              drafts={SAMPLE_DRAFTS}
              approvalMode="on"
              onAction={tell("动作")}
              onDownload={tell("下载")}
              onDraft={({ id }) => tell("带入")(id)}
              onManual={({ id }) => tell("转人工")(id)}
              onCancel={({ id }) => tell("取消")(id)}
              onRefreshApproval={({ id }) => tell("刷新")(id)}
            />
          </div>
        ))}
      </div>
    </AppContext.Provider>
  );
}
