import { useState } from "react";
import { addLocalImage, uploadLibraryImage } from "../../../cloud/imageLibrary";
import { compressImage } from "../../../cloud/images";
import { deleteCloudImage } from "../../../cloud/serverOperations";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import { FileButton } from "../../../ui/FileButton";

/** The shop's picture, beside its name on every computer. */
export function LogoCard() {
  const { settings, mode } = useApp();
  const { isSaving, upload, remove } = useLogo();
  const [isAsked, setAsked] = useState(false);
  const { logoUrl } = settings;
  const place =
    mode === "cloud"
      ? "图片会压缩后上传到云端，其它设备登录后自动取回；断网时先存本机，联网后自动上传。"
      : "图片会被压缩后保存在这台电脑上，不需要网络。";
  const action = logoUrl ? "更换 LOGO" : "上传 LOGO";
  return (
    <Card icon="image" title="店铺 LOGO" note="未上传则不显示，左上角与单据只显示文字店名">
      <div className="told">
        <span className="shop-logo">{logoUrl ? <img src={logoUrl} alt="店铺 LOGO" /> : "未设置"}</span>
        <div>
          <p>
            建议上传 <b>宽高比 1:1</b> 的正方形图片（例如 512×512 或 1024×1024）。
            非正方形图片会被裁成正方形显示，可能切掉两侧或上下内容。
          </p>
          <p className="note">{place}</p>
        </div>
        <FileButton accept="image/*" disabled={isSaving} onFiles={([file]) => file && upload(file)}>
          {isSaving ? "正在处理..." : action}
        </FileButton>
        {logoUrl && (
          <Button kind="danger" disabled={isSaving} onClick={() => setAsked(true)}>
            删除 LOGO
          </Button>
        )}
      </div>
      {isAsked && (
        <ConfirmDialog
          danger
          title="删除 LOGO"
          message="全店的菜单和报价单都不再显示 LOGO，要用得重新上传。"
          confirmText="删除"
          onCancel={() => setAsked(false)}
          onConfirm={() => {
            setAsked(false);
            remove();
          }}
        />
      )}
    </Card>
  );
}

function useLogo() {
  const { mode, settings, updateSettings, toast } = useApp();
  const { isSaving, save } = useSaving();
  const isCloud = mode === "cloud";

  /** Only once the shop no longer points to the picture: every computer would lose its logo. */
  const dropOld = (newId: string) => {
    const { logoImageId: oldId } = settings;
    if (isCloud && oldId && oldId !== newId) deleteCloudImage(oldId).catch(() => {});
  };

  const upload = (file: File) =>
    save(
      async () => {
        const picture = await compressImage(file);
        const image = await addLocalImage(picture, "店铺LOGO");
        const isSaved = await updateSettings({ logoUrl: picture.url, logoUrlId: image.id, logoImageId: image.id });
        if (!isSaved) return;
        dropOld(image.id);
        const isKeptHere = isCloud && !(await uploadLibraryImage(image));
        toast(isKeptHere ? "LOGO 已存在本机，联网后会自动上传" : "LOGO 已更新");
      },
      (message) => `LOGO 读取失败：${message}`,
    );

  const remove = () =>
    save(async () => {
      if (!(await updateSettings({ logoUrl: "", logoUrlId: "", logoImageId: "" }))) return;
      dropOld("");
      toast("LOGO 已删除");
    });

  return { isSaving, upload, remove };
}
