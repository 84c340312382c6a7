import { useState } from "react";
import { useApp } from "../../../state/useApp";
import { Card } from "../../../ui/Card";
import { DENSITY_OPTIONS, type Density, readDensity, setDensity } from "../../../ui/density";
import { SelectField } from "../../../ui/SelectField";
import { Switch } from "../../../ui/Switch";
import { supportsUiScale, UI_SCALE_OPTIONS } from "../../../ui/uiScale";

/** How the program looks on this computer. */
export function DisplayCard() {
  const { settings, updateSettings, toast } = useApp();
  const [density, showDensity] = useState(readDensity);

  const chooseDensity = (chosen: Density) => {
    showDensity(chosen);
    setDensity(chosen);
    toast(chosen === "compact" ? "已切换为紧凑密度" : "已切换为宽松密度", "info");
  };

  const chooseScale = async (text: string) => {
    const box = document.activeElement;
    await updateSettings({ uiScale: Number(text) });
    // The larger page has pushed it out of the window: whoever finds it too large would have to look for it.
    requestAnimationFrame(() => box?.scrollIntoView({ block: "center" }));
  };

  return (
    <Card icon="eye" title="显示" note="桌面版默认最佳性能">
      <div className="settings">
        <Switch
          label="深色主题"
          hint="深色界面夜间看店更舒适护眼"
          checked={settings.darkTheme}
          onChange={(darkTheme) => updateSettings({ darkTheme })}
        />
        <Switch
          label="图表动画"
          hint="关闭后统计图表直接静态呈现，减少持续重绘的开销"
          checked={settings.chartAnimation}
          onChange={(chartAnimation) => updateSettings({ chartAnimation })}
        />
        {supportsUiScale() && (
          <SelectField
            label="显示倍率"
            hint="和 Windows 的「缩放与布局」一个意思：2K / 4K 屏上字小就调到 125% / 150%，整个界面等比放大；只影响这台电脑"
            value={String(settings.uiScale || 1)}
            onChange={chooseScale}
          >
            {UI_SCALE_OPTIONS.map(({ value, label }) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </SelectField>
        )}
        <SelectField
          label="界面密度"
          hint="紧凑只收紧间距和控件高度，不缩小字号；觉得太挤可切回宽松。只影响这台设备。"
          value={density}
          onChange={chooseDensity}
        >
          {DENSITY_OPTIONS.map(({ value, label }) => (
            <option key={value} value={value}>
              {label}
            </option>
          ))}
        </SelectField>
      </div>
      <p className="note">说明：桌面版始终以最佳性能渲染，动画与过渡完整保留。</p>
    </Card>
  );
}
