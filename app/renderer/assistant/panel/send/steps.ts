import { IS_LOCAL_EDITION } from "../../../core/edition";
import type { Service } from "../service/service";
import type { Tasks } from "../service/tasks";
import { drawThumbs } from "./sentFiles";
import { answerForm, askHelp, askRecords } from "./steps/askRecords";
import { checkRights, reviseDraft } from "./steps/checkRights";
import { draftList } from "./steps/draftList";
import { eachMatter } from "./steps/eachMatter";
import { followSign } from "./steps/followSign";
import { importSheet } from "./steps/importSheet";
import { planWrites } from "./steps/planWrites";
import { readDesignFile } from "./steps/readDesignFile";
import { readFiles } from "./steps/readFiles";
import { reviseExpense } from "./steps/reviseExpense";
import { noteQuestion, runTask } from "./steps/runTask";
import { settleCard } from "./steps/settleCard";
import { showOnPage } from "./steps/showOnPage";
import type { Step } from "./turn";

/** Who may answer a question, in the order in which they are asked. */
export const stepsOf = (service: Service, tasks: Tasks): readonly Step[] => [
  drawThumbs,
  draftList,
  importSheet,
  readDesignFile,
  noteQuestion,
  answerForm,
  followSign,
  ...(IS_LOCAL_EDITION ? [] : [runTask(service, tasks)]),
  reviseDraft,
  settleCard,
  reviseExpense,
  askHelp,
  checkRights,
  readFiles,
  eachMatter([planWrites, showOnPage(service), askRecords]),
];
