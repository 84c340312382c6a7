import { useEffect, useEffectEvent, useRef, useState } from "react";
import { importImageFile, importWebImage, markImageUsed } from "../../cloud/imageLibrary";
import { messageOf } from "../../core/basics/texts";
import type { ImageRecord } from "../../core/records/image";
import { Button } from "../../ui/Button";
import { FileButton } from "../../ui/FileButton";
import { Icon, type IconName } from "../../ui/icons/Icon";
import { Modal } from "../../ui/Modal";
import { useDropTarget } from "../../ui/useDropTarget";
import type { WebImageHit } from "./imageSearch";
import { LibraryTab } from "./LibraryTab";
import type { PickerNote } from "./searchNotes";
import { useWebImages } from "./useWebImages";
import { WebImageTab } from "./WebImageTab";
import "./pictures.css";

interface ImagePickerProps {
  itemName: string;
  /** The word to begin the search with; the item's name when empty. */
  keyword: string;
  currentImageId: string;
  title?: string;
  /** The picture is in the shop's library by then. Never called after the dialog was taken away. */
  onPick: (image: ImageRecord) => void;
  onClear: () => void;
  onClose: () => void;
}

type TabId = "web" | "library" | "local";

const TABS: readonly { id: TabId; label: string; icon: IconName }[] = [
  { id: "web", label: "联网搜索", icon: "search" },
  { id: "library", label: "本店图库", icon: "layers" },
  { id: "local", label: "相册", icon: "eye" },
];

/** Finds a picture for one line: on the web, among the shop's own, or in a file. */
export function ImagePicker(props: ImagePickerProps) {
  const { itemName, currentImageId, title = "为报价项目配图", onPick, onClear, onClose } = props;
  const [tab, setTab] = useState<TabId>("web");
  const [keyword, setKeyword] = useState(props.keyword || itemName);
  // What went wrong on one tab is no news on the others.
  const [notes, setNotes] = useState<Partial<Record<TabId, PickerNote>>>({});
  const setNote = (place: TabId, note?: PickerNote) => setNotes((known) => ({ ...known, [place]: note }));
  const note = notes[tab];
  const [loading, setLoading] = useState<WebImageHit | "local">();
  const images = useWebImages((found) => setNote("web", found));

  // A picture may arrive after the dialog was closed, or after the page behind it has changed.
  const pick = useRef<typeof onPick>(null);
  useEffect(() => {
    pick.current = onPick;
    return () => {
      pick.current = null;
    };
  }, [onPick]);

  const take = async (
    what: WebImageHit | "local",
    load: () => Promise<ImageRecord>,
    failure: (why: string) => string,
  ) => {
    setLoading(what);
    setNote(tab);
    try {
      const image = await load();
      pick.current?.(image);
    } catch (error) {
      setNote(tab, { text: failure(messageOf(error)) });
    }
    setLoading(undefined);
  };

  const takeHit = (hit: WebImageHit) =>
    take(
      hit,
      () => importWebImage(hit, keyword.trim()),
      (why) => `这张图无法使用：${why}。换一张试试，或改用本店实拍图。`,
    );

  const takeFile = ([file]: readonly File[]) => {
    if (!file || loading) return;
    take(
      "local",
      () => importImageFile(file, keyword.trim() || itemName.trim()),
      (why) => `导入失败：${why}`,
    );
  };

  const pasted = useEffectEvent((event: ClipboardEvent) => {
    const { files, types } = event.clipboardData ?? {};
    // Copied text may carry a picture of itself: it belongs to the field.
    if (!types?.includes("text/plain")) takeFile([...(files ?? [])]);
  });
  useEffect(() => {
    const paste = (event: ClipboardEvent) => pasted(event);
    document.addEventListener("paste", paste);
    return () => document.removeEventListener("paste", paste);
  }, []);

  const { isOver, target } = useDropTarget({ onFiles: takeFile, disabled: loading !== undefined });

  const footer = (
    <>
      {currentImageId && (
        <Button kind="ghost" icon="trash" onClick={onClear}>
          移除本项配图
        </Button>
      )}
      <span className="spacer" />
      <Button onClick={onClose}>完成</Button>
    </>
  );
  return (
    <Modal title={title} size="wide" onClose={onClose} footer={footer}>
      <div className="stack picture-picker" {...target}>
        <div className="row">
          <Icon name="box" />
          <span>
            当前项目：<b>{itemName || "未命名项目"}</b>
          </span>
        </div>
        <div className="choices">
          {TABS.map(({ id, label, icon }) => (
            <button
              key={id}
              type="button"
              className={id === tab ? "choice active" : "choice"}
              aria-pressed={id === tab}
              onClick={() => setTab(id)}
            >
              <Icon name={icon} size={15} />
              {label}
            </button>
          ))}
        </div>
        {tab === "web" && (
          <WebImageTab images={images} keyword={keyword} onKeyword={setKeyword} loading={loading} onPick={takeHit} />
        )}
        {tab === "library" && (
          <LibraryTab
            keyword={keyword}
            itemName={itemName}
            currentImageId={currentImageId}
            onPick={(image) => {
              markImageUsed(image.id);
              onPick(image);
            }}
          />
        )}
        {tab === "local" && (
          <div className={isOver ? "picture-drop over" : "picture-drop"}>
            <p>推荐用本店做过的实物照片，客户最容易看懂，也不依赖网络。</p>
            <FileButton icon="eye" accept="image/*" disabled={loading !== undefined} onFiles={takeFile}>
              从相册选择
            </FileButton>
            <small className="muted">
              {loading === "local" ? "正在处理图片..." : "也可以把图片拖进来，或直接粘贴截图"}
            </small>
          </div>
        )}
        {note && (
          <p className={note.warning ? "row warn" : "row muted"} role="status">
            <Icon name={note.warning ? "warn" : "eye"} size={15} />
            <span>{note.text}</span>
          </p>
        )}
      </div>
    </Modal>
  );
}
