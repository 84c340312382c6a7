import { attachmentKind } from "../tasks/files/attachments";
import { classifyFileOrderIntent } from "../tasks/files/fileOrderIntent";
import { parsePrintJob } from "../tasks/files/printJob";
import type { Panel } from "./panel";

const ORDERING_WORDS = /开单|下单|录单|开一张|做一张/;

/**
 * Files that are an order go to "识别开单", together with what is typed; both stay here until the order is taken over.
 * Asking for a price is not ordering.
 */
export const createExtractionOffer =
  ({ app, view }: Panel) =>
  (typed: string, files: readonly File[]): boolean => {
    if (files.length === 0) return false;
    const { toast } = app();
    const named = files.map((file) => ({ name: file.name, kind: attachmentKind(file) ?? ("unknown" as const) }));
    const { intent } = classifyFileOrderIntent(typed, named);
    const isOrder = intent === "order" && (!parsePrintJob(typed).wantsPrice || ORDERING_WORDS.test(typed));
    if (isOrder) {
      view.set({ extraction: { files, note: typed.trim() } });
      toast("这句像是要开单，已把文件和说明带入「识图开单」；如果只是想看文件，关掉弹窗继续问。", "info");
    }
    if (intent === "ambiguous") {
      toast("先按看文件处理；如果要按这个文件开单，点右上角「识图开单」。", "info");
    }
    return isOrder;
  };
