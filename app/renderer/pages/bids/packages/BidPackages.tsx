/*
 * Shows either the list of bid packages or the editor of the one that is open. Which one is open
 * lives in a single state: the list, the dialog for new packages and the editor itself all hand a
 * package to the same callback, and going back clears it. The list is unmounted while the editor
 * is shown, so its own dialogs are closed when it returns.
 */
import { useCallback, useMemo, useState } from "react";
import type { BidPackage } from "../../../core/records/bids";
import { ListHead } from "../../../parts/list/ListHead";
import { useRecordList } from "../../../parts/list/useRecordList";
import type { PageProps } from "../../../parts/navigation";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { LoadMoreFooter } from "../../../ui/LoadMoreFooter";
import { widthOf } from "../../../ui/table/columnsInSight";
import { DataTable } from "../../../ui/table/DataTable";
import { ListScroll } from "../../../ui/table/ListScroll";
import { DeletePackageDialog } from "./DeletePackageDialog";
import { PackageEditor } from "./editor/PackageEditor";
import { NewPackageDialog } from "./NewPackageDialog";
import { packageColumns } from "./packageColumns";
import { newestFirst, PACKAGE_LIST } from "./packageList";
import "./packages.css";

interface Opened {
  /**
   * The record as it was handed over at the opening; this state does not follow later changes to
   * the stored package.
   */
  pkg: BidPackage;
  /** Another one for each opening: the editor starts afresh. */
  opening: number;
}

/** The purchasing projects for which several firms have quoted; one of them at a time in its editor. */
export function BidPackages(props: PageProps) {
  const [opened, setOpened] = useState<Opened | null>(null);
  // The number serves as the editor's key. Opening a package gives 1, and reopening it from within
  // the editor gives 2, so React mounts a new editor even when the package has the same id. After
  // going back the count begins at 1 again, which still gives a new editor because the former one
  // was unmounted.
  const open = useCallback(
    (pkg: BidPackage) => setOpened((before) => ({ pkg, opening: (before?.opening ?? 0) + 1 })),
    [],
  );
  if (!opened) return <PackageList go={props.go} onOpen={open} comesBack={props.route.from === "quotePreview"} />;
  return (
    <PackageEditor key={opened.opening} {...props} opened={opened.pkg} reopen={open} onBack={() => setOpened(null)} />
  );
}

interface PackageListProps extends Pick<PageProps, "go"> {
  /**
   * Called from the columns, by a double click on a row, and with a package that has just been
   * created.
   */
  onOpen: (pkg: BidPackage) => void;
  comesBack: boolean;
}

function PackageList({ go, onOpen, comesBack }: PackageListProps) {
  const { bidPackages, bidSubjects, quotes, can, writeBlockReason } = useApp();
  const sorted = useMemo(() => newestFirst(bidPackages), [bidPackages]);
  const list = useRecordList(PACKAGE_LIST, sorted, comesBack);
  const [isCreating, setCreating] = useState(false);
  // The package whose deletion is being asked about; null keeps the dialog closed.
  const [deleted, setDeleted] = useState<BidPackage | null>(null);
  // Inactive firms do not count. Without an active one the button for new packages is disabled,
  // and both the note and the empty table point to the page where firms are entered.
  const hasSubjects = bidSubjects.some(({ active }) => active);

  // Without this right the columns get no delete handler at all.
  const mayDelete = can("deleteRecords");
  const columns = useMemo(
    () =>
      packageColumns({
        quotes,
        writeBlock: writeBlockReason,
        onOpen,
        onDelete: mayDelete ? setDeleted : undefined,
      }),
    [quotes, writeBlockReason, onOpen, mayDelete],
  );
  const { paged, shownBy } = list;

  return (
    <div className="page fill bid-packages">
      <section className="card list">
        <ListHead list={list} page="bidPackages" placeholder="搜索项目 / 采购人 / 包号">
          <Button kind="primary" icon="plus" disabled={!hasSubjects} onClick={() => setCreating(true)}>
            新建三方报价
          </Button>
        </ListHead>
        {!hasSubjects && (
          <p className="note card-part">
            还没有可用的投标主体：先到「投标主体库」录入三家公司的抬头与证照，再回来建报价包。
          </p>
        )}
        <ListScroll shownBy={shownBy} columnsWidth={widthOf(columns)}>
          <DataTable
            columns={columns}
            rows={paged.visible}
            onDoubleOpen={onOpen}
            empty={{
              icon: "quote",
              text:
                bidPackages.length > 0
                  ? "没有匹配的报价包"
                  : "还没有报价包：新建一个，勾选三家主体，录一遍明细就能出三家报价",
              action: !hasSubjects && <Button onClick={() => go("bidSubjects")}>先录入投标主体</Button>,
            }}
          />
          <LoadMoreFooter shown={paged.visible.length} total={paged.total} onMore={paged.loadMore} unit="个报价包" />
        </ListScroll>
      </section>
      {isCreating && <NewPackageDialog onCreated={onOpen} onClose={() => setCreating(false)} />}
      {deleted && <DeletePackageDialog pkg={deleted} onClose={() => setDeleted(null)} />}
    </div>
  );
}
