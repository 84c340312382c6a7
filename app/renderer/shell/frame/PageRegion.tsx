import { Suspense } from "react";
import { PAGE_TITLES } from "../../core/pageTitles";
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
  const { can } = useApp();
  const { route } = props;
  const Page = PAGES[route.name];
  if (!mayOpen(route.name, can)) return <NoPage text="当前账号没有查看该页面的权限，需要时请联系店长开通" />;
  // The menu offers no such page, but buttons elsewhere may lead there.
  if (!Page) return <NoPage text={`这个版本还没有「${PAGE_TITLES[route.name]}」页面`} />;
  return (
    <ErrorBoundary key={placeOf(route)}>
      <Suspense fallback={<PageLoading />}>
        <Page {...props} />
      </Suspense>
    </ErrorBoundary>
  );
}

const NoPage = ({ text }: { text: string }) => (
  <Card>
    <EmptyState icon="warn" text={text} />
  </Card>
);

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
