import { Suspense } from "react";
import { useApp } from "../../core/state/useApp";
import { mayOpen, placeOf } from "../navigation";
import type { PageContext } from "../pageModule";
import { PAGE_MODULES } from "../pages";
import { Card } from "../ui/Card";
import { EmptyState } from "../ui/EmptyState";

/** The page of the route, or why the user may not see it. The page of another record starts afresh. */
export function PageRegion(context: PageContext) {
  const { can } = useApp();
  const { route } = context;
  if (!mayOpen(route.name, can)) {
    return (
      <Card>
        <EmptyState icon="warn" text="当前账号没有查看该页面的权限，需要时请联系店长开通" />
      </Card>
    );
  }
  return (
    <Suspense key={placeOf(route)} fallback={<PageLoading />}>
      {PAGE_MODULES[route.name]?.draw(context)}
    </Suspense>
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
