import { Button } from "../../ui/Button";
import { Field } from "../../ui/Field";
import type { WebImageHit } from "./imageSearch";
import { IMAGE_SEARCH_BATCH, type WebImages } from "./useWebImages";

interface WebImageTabProps {
  images: WebImages;
  keyword: string;
  onKeyword: (keyword: string) => void;
  /** What is being taken over; until then nothing else can be picked. */
  loading: WebImageHit | "local" | undefined;
  onPick: (hit: WebImageHit) => void;
}

const HINT =
  "优先用腾讯联网图库，中文印刷词命中更好。网图仅作示意，版权与商用授权需自行确认； 搜不到时换通用词（如「装订」「名片」），或直接用本店实拍图。";

export function WebImageTab({ images, keyword, onKeyword, loading, onPick }: WebImageTabProps) {
  const { searching, batch, found, seen, search, showNext } = images;
  const left = found - seen;
  return (
    <>
      <form
        onSubmit={(event) => {
          event.preventDefault();
          search(keyword.trim());
        }}
      >
        <Field label="搜索关键词" hint={HINT}>
          <div className="picture-search">
            <input
              className="input"
              value={keyword}
              placeholder="如：书籍装帧、精装画册、展架"
              onChange={(event) => onKeyword(event.target.value)}
            />
            <Button kind="primary" type="submit" icon="search" disabled={searching}>
              {searching ? "搜索中..." : "搜索"}
            </Button>
          </div>
        </Field>
      </form>
      <div className="picture-grid">
        {batch.map((hit, index) => (
          <button
            key={seen + index}
            type="button"
            className="picture-tile"
            title={describe(hit)}
            disabled={loading !== undefined}
            onClick={() => onPick(hit)}
          >
            <img src={hit.thumb} alt={hit.title} referrerPolicy="no-referrer" />
            <span className="tag">{hit.source}</span>
            {loading === hit && <strong>正在载入...</strong>}
          </button>
        ))}
        {batch.length === 0 &&
          Array.from({ length: IMAGE_SEARCH_BATCH }, (_, index) => (
            <span key={index} className="picture-tile muted">
              {searching ? "搜索中..." : "暂无图片"}
            </span>
          ))}
      </div>
      {found > 0 && (
        <div className="row muted">
          <Button small icon="refresh" disabled={left === 0} onClick={showNext}>
            {left > 0 ? `换一批（还有 ${left} 张）` : "已看完这一批"}
          </Button>
          <span>
            已看过 {seen} / {found} 张
          </span>
          {left === 0 && <span>已看完，换个关键词再搜，或用本店实拍图。</span>}
        </div>
      )}
    </>
  );
}

const describe = ({ title, width, height, siteName }: WebImageHit) =>
  [title, width && height && `${width}×${height}`, siteName].filter(Boolean).join(" · ");
