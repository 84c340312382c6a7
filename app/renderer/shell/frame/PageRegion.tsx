import { Suspense } from "react";
import { mayOpen, type PageProps, placeOf } from "../../parts/navigation";
import { useApp } from "../../state/useApp";
import { Card } from "../../ui/Card";
import { EmptyState } from "../../ui/EmptyState";
import { ErrorBoundary } from "../ErrorBoundary";
import { PAGES } from "../pages";

/**
 * The page of the route, or why the user may not see it. The page of another record starts afresh. One that fails
 * leaves the menu in reach: the user may have to restore a backup or to sign out.
 */
export function PageRegion(props: PageProps) {
  const { can, isReadingLedger, isFetchingLedger, syncVerified } = useApp();
  const { route } = props;
  const Page = PAGES[route.name];
  if (!mayOpen(route.name, can)) return <Refused />;
  // An order can be written without the others.
  if (isFetchingLedger && !syncVerified && route.name !== "new") return <Fetching />;
  if (isReadingLedger && route.name !== "dashboard") return <PageLoading />;
  return (
    <ErrorBoundary key={placeOf(route)}>
      <Suspense fallback={<PageLoading />}>
        <Page {...props} />
      </Suspense>
    </ErrorBoundary>
  );
}

const Refused = () => (
  <Card>
    <EmptyState icon="warn" text="当前账号没有查看该页面的权限，需要时请联系店长开通" />
  </Card>
);

function Fetching() {
  const { online } = useApp();
  return (
    <Card>
      <div className="fetching-ledger" role="status">
        {online && <span className="spinner" />}
        <strong>{online ? "正在取回账本…" : "账本还没有取回"}</strong>
        <p className="muted">
          {online
            ? "这台电脑第一次打开本店，取回以后再打开就快了。可以先去「记账开单」。"
            : "这台电脑第一次打开本店，账本没取完网络就断了；网络恢复后会接着取回。"}
        </p>
      </div>
    </Card>
  );
}

/** The shapes of a page that is on its way. */
export const PageLoading = () => (
  <div className="page-loading" role="status" aria-label="页面加载中">
    <i className="short" />
    <i className="block" />
    <i />
    <i className="middle" />
    <i className="block" />
  </div>
);
