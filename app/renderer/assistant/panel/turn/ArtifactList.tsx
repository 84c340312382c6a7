/*
 * Lists the files a task has made, with a download button for each and a note below. The button
 * hands the whole artifact to the caller, which does the download. A missing title falls back to
 * the file name, then to a general word.
 */
import type { HarnessArtifact } from "../../../cloud/ai/harnessAnswers";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { Icon } from "../../../ui/icons/Icon";
import { Slip } from "../../slips/Slip";
import { BlockNote, renderBlockTitle } from "../blocks/BlockTitle";

interface ArtifactListProps {
  /**
   * An empty list draws nothing, not even the heading. The note under the list is taken from the
   * first artifact alone, so notes on later ones are not shown.
   */
  artifacts: readonly HarnessArtifact[];
  onDownload: (artifact: HarnessArtifact) => void;
}

/** The workbooks that a task has put together. */
export const ArtifactList = ({ artifacts, onDownload }: ArtifactListProps) =>
  artifacts.length > 0 && (
    <Slip>
      {renderBlockTitle("可下载文件")}
      <ul className="steps">
        {artifacts.map((artifact, index) => (
          <li key={index}>
            <Icon name="excel" size={14} />
            <b>{artifact.title || artifact.filename || "表格"}</b>
            <Button small onClick={onFirstPress(() => onDownload(artifact))}>
              下载 Excel
            </Button>
            {artifact.summary && <small>{artifact.summary}</small>}
          </li>
        ))}
      </ul>
      <BlockNote note={artifacts[0]?.note} />
    </Slip>
  );
