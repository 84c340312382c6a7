import { bidSubjectLabel, UNNAMED_SUBJECT } from "../../../core/bids/bidSubjects";
import type { BidSubject } from "../../../core/records/bids";
import { DeleteDialog } from "../../../parts/DeleteDialog";
import { useApp } from "../../../state/useApp";
import { countPackagesWith, nameOf } from "./subjectList";

export function DeleteSubjectDialog({ subject, onClose }: { subject: BidSubject; onClose: () => void }) {
  const { bidPackages, deleteBidSubject } = useApp();
  const uses = countPackagesWith(subject.id, bidPackages);
  return (
    <DeleteDialog
      what="投标主体"
      confirmText="删除"
      onDelete={() => deleteBidSubject(subject.id)}
      done={`已删除主体「${nameOf(subject) || UNNAMED_SUBJECT}」`}
      onClose={onClose}
    >
      <p>确定删除「{bidSubjectLabel(subject)}」？</p>
      {uses > 0 ? (
        <p>
          <b>有 {uses} 个三方报价包在用它</b>
          ：删除后，这些报价包再也不能带证照完整导出，合同里也会缺少乙方。只是以后不再用它报价，请点「编辑」取消「启用」。
        </p>
      ) : (
        <p>已经生成的三家报价包不受影响（抬头在生成时已经快照）；证照图片仍留在素材库。</p>
      )}
    </DeleteDialog>
  );
}
