import { type RefObject, useState } from "react";
import type { PageKey } from "../../core/pageTitles";
import { type Go, menuFor } from "../../parts/navigation";
import { useApp } from "../../state/useApp";
import { Avatar } from "../../ui/Avatar";
import { ConfirmDialog } from "../../ui/ConfirmDialog";
import { Icon } from "../../ui/icons/Icon";
import { ApprovalCount } from "./ApprovalCount";
import { ShopBrand } from "./ShopBrand";
import { UnpaidCount } from "./UnpaidCount";

interface SidebarProps {
  go: Go;
  marked: PageKey;
  /** False until all orders are here. */
  countsOrders: boolean;
  isDrawerOpen: boolean;
  /** Does what ends the present page, after asking about an unsaved order. */
  leaveFor: (action: () => void) => void;
  ref: RefObject<HTMLElement | null>;
}

export function Sidebar({ go, marked, countsOrders, isDrawerOpen, leaveFor, ref }: SidebarProps) {
  const { can, isOwner, currentUser, pendingCount, logout } = useApp();
  const [isAsking, setAsking] = useState(false);
  const name = currentUser?.name ?? "";
  return (
    <aside
      id="app-sidebar"
      className={isDrawerOpen ? "sidebar open no-print" : "sidebar no-print"}
      aria-label="主导航"
      tabIndex={-1}
      ref={ref}
    >
      <ShopBrand leaveFor={leaveFor} />
      <nav aria-label="页面导航">
        {menuFor({ can, isOwner }).map(({ title, items }) => (
          <section key={title}>
            <h2>{title}</h2>
            {items.map((item) => (
              <button
                key={item.name}
                type="button"
                className={item.name === marked ? "active" : undefined}
                aria-current={item.name === marked ? "page" : undefined}
                onClick={() => go(item.name)}
              >
                <Icon name={item.icon} />
                <span>{item.label}</span>
                {item.name === "orders" && countsOrders && <UnpaidCount />}
                {item.name === "approvals" && <ApprovalCount />}
              </button>
            ))}
          </section>
        ))}
      </nav>
      <footer>
        <Avatar name={name} fallback="?" />
        <div>
          <strong>{name}</strong>
          <small>{isOwner ? "管理员" : "员工"}</small>
        </div>
        <button
          type="button"
          title="退出登录"
          aria-label="退出登录"
          onClick={() => (pendingCount > 0 ? setAsking(true) : leaveFor(logout))}
        >
          <Icon name="logout" />
        </button>
      </footer>
      {isAsking && (
        <ConfirmDialog
          title="退出登录"
          confirmText="仍然退出"
          message={
            <>
              <p>还有 {pendingCount} 条改动没有上传。</p>
              <p>它们会留在这台电脑上，下次登录本店时自动上传；在那之前，其它电脑上看不到。</p>
            </>
          }
          onConfirm={() => {
            setAsking(false);
            leaveFor(logout);
          }}
          onCancel={() => setAsking(false)}
        />
      )}
    </aside>
  );
}
