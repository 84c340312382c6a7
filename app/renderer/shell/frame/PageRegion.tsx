import { Suspense } from "react";
import { PAGE_TITLES } from "../../core/pageTitles";
import { mayOpen, placeOf } from "../../parts/navigation";
import { useApp } from "../../state/useApp";
import { Card } from "../../ui/Card";
import { EmptyState } from "../../ui/EmptyState";
import type { PageContext } from "../pageModule";
import { PAGE_MODULES } from "../pages";

/** The page of the route, or why the user may not see it. The page of another record starts afresh. */
export function PageRegion(context: PageContext) {
  const { can } = useApp();
  const { route } = context;
  const page = PAGE_MODULES[route.name];
  if (!mayOpen(route.name, can)) return <NoPage text="当前账号没有查看该页面的权限，需要时请联系店长开通" />;
  // The menu offers no such page, but buttons elsewhere may lead there.
  if (!page) return <NoPage text={`这个版本还没有「${PAGE_TITLES[route.name]}」页面`} />;
  return (
    <Suspense key={placeOf(route)} fallback={<PageLoading />}>
      {page.draw(context)}
    </Suspense>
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
