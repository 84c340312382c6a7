import { Fragment, useCallback, useEffect, useRef, useState } from "react";
import type { ShopEntry } from "../../cloud/incomingAccounts";
import { shopDisplayName, signLines } from "../../parts/shopName";
import { useApp } from "../../state/useApp";
import { ConfirmDialog } from "../../ui/ConfirmDialog";
import { Icon } from "../../ui/icons/Icon";
import { openLayer } from "../../ui/layers";
import { moveInMenu } from "../../ui/moveInMenu";
import { NewShopDialog } from "./NewShopDialog";

interface ShopBrandProps {
  /** Does what ends the present page, after asking about an unsaved order. */
  leaveFor: (action: () => void) => void;
}

/** The shop's sign at the top of the menu; in the cloud edition it leads to the account's other shops. */
export function ShopBrand({ leaveFor }: ShopBrandProps) {
  const { mode, offline, isOwner, shops, switchingShop, settings, pendingCount, switchShop, refreshShops, toast } =
    useApp();
  const [isMenuOpen, setMenuOpen] = useState(false);
  const [waitingShop, setWaitingShop] = useState<ShopEntry>();
  const [isOpeningShop, setOpeningShop] = useState(false);
  const brand = useRef<HTMLDivElement>(null);
  const menuButton = useRef<HTMLButtonElement>(null);

  const name = shopDisplayName(settings);
  const storeName = settings.storeName.trim();
  // The branch in its brackets, in a line of its own.
  const branch = storeName ? name.slice(storeName.length) : "";
  const offersShops = mode === "cloud" && !offline && shops.length > 1;
  const offersNewShop = mode === "cloud" && isOwner;
  const hasMenu = offersShops || offersNewShop;
  const isSwitching = switchingShop !== null;

  /** The focus goes back to the button: a dialog that opens next returns it there in the end. */
  const closeMenu = useCallback(() => {
    menuButton.current?.focus();
    setMenuOpen(false);
  }, []);

  useEffect(() => {
    if (!isMenuOpen) return;
    brand.current?.querySelector<HTMLElement>("[role=menuitem]:enabled")?.focus();
    const closeOutside = ({ target }: Event) => {
      if (!(target instanceof Node && brand.current?.contains(target))) setMenuOpen(false);
    };
    document.addEventListener("mousedown", closeOutside);
    document.addEventListener("focusin", closeOutside);
    const closeLayer = openLayer({ onEscape: closeMenu });
    return () => {
      document.removeEventListener("mousedown", closeOutside);
      document.removeEventListener("focusin", closeOutside);
      closeLayer();
    };
  }, [isMenuOpen, closeMenu]);

  const toggleMenu = () => {
    if (!isMenuOpen) refreshShops();
    setMenuOpen(!isMenuOpen);
  };

  const switchTo = ({ shopId }: ShopEntry) => {
    setWaitingShop(undefined);
    leaveFor(async () => {
      const result = await switchShop(shopId);
      if (!result.ok) toast(result.message || "切换店铺失败", "error");
    });
  };

  const choose = (shop: ShopEntry) => {
    closeMenu();
    if (pendingCount > 0) setWaitingShop(shop);
    else switchTo(shop);
  };

  if (!settings.logoUrl && !name && !hasMenu) return null;
  return (
    <div className="brand" ref={brand}>
      <button
        ref={menuButton}
        type="button"
        disabled={!hasMenu || isSwitching}
        title={(name || "店铺") + (hasMenu ? " · 打开店铺菜单" : "")}
        aria-label={`店铺：${name || "本店"}${hasMenu ? "，打开店铺菜单" : ""}`}
        aria-haspopup={hasMenu ? "menu" : undefined}
        aria-expanded={hasMenu ? isMenuOpen : undefined}
        onClick={toggleMenu}
      >
        {settings.logoUrl && <img src={settings.logoUrl} alt="店铺 LOGO" />}
        {name && (
          <strong>
            {signLines(storeName || name).map((line, index) => (
              <Fragment key={line}>
                {index > 0 && <wbr />}
                {line}
              </Fragment>
            ))}
            {branch && <small>{branch}</small>}
          </strong>
        )}
        {hasMenu && <Icon name="chevron" size={16} />}
      </button>
      {hasMenu && isMenuOpen && (
        <div className="floating menu" role="menu" aria-label="店铺菜单" onKeyDown={moveInMenu}>
          {offersShops && <h2>切换店铺</h2>}
          {offersShops &&
            shops.map((shop) => (
              <button
                key={shop.shopId}
                type="button"
                role="menuitem"
                className={shop.current ? "active" : undefined}
                disabled={shop.current || isSwitching}
                onClick={() => choose(shop)}
              >
                <span className="ellipsis" title={shop.shopName}>
                  {shop.shopName}
                </span>
                <small>{shop.role === "owner" ? "管理员" : "员工"}</small>
                {shop.current && <Icon name="check" size={15} />}
              </button>
            ))}
          {offersNewShop && (
            <button
              type="button"
              role="menuitem"
              disabled={isSwitching}
              onClick={() => {
                closeMenu();
                setOpeningShop(true);
              }}
            >
              <Icon name="store" size={16} />
              新开店铺
            </button>
          )}
        </div>
      )}
      {waitingShop && (
        <ConfirmDialog
          title="切换店铺"
          confirmText="仍然切换"
          message={
            <>
              <p>本店还有 {pendingCount} 条未同步的改动。</p>
              <p>这些改动会留在本店队列里，切回「{settings.storeName || "本店"}」后自动补传。</p>
              <br />
              <p>确定切换到「{waitingShop.shopName}」吗？</p>
            </>
          }
          onConfirm={() => switchTo(waitingShop)}
          onCancel={() => setWaitingShop(undefined)}
        />
      )}
      {isOpeningShop && <NewShopDialog leaveFor={leaveFor} onClose={() => setOpeningShop(false)} />}
    </div>
  );
}
