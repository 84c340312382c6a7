import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";
import { SelectField } from "../../../ui/SelectField";
import { Switch } from "../../../ui/Switch";

const WRITE_DAYS = [
  [0, "只读（不允许离线记账）"],
  [1, "1 天"],
  [3, "3 天"],
  [7, "7 天（默认）"],
  [14, "14 天"],
  [30, "30 天"],
] as const;

/** What this computer may do with its copy of the ledger while the service is out of reach. */
export function OfflineCard({ onSetCode }: { onSetCode: () => void }) {
  const { isOwner, settings, updateSettings } = useApp();
  const mayOpen = settings.offlineReadEnabled !== false;
  return (
    <Card icon="lock" title="断网继续使用" note="本机设置">
      <div className="settings">
        <Switch
          label="断网时可打开本机账本"
          hint="关掉后，断网冷启动只能停在登录页；账本仍安全保存在本机，联网登录即可打开"
          checked={mayOpen}
          onChange={(offlineReadEnabled) => updateSettings({ offlineReadEnabled })}
        />
        {mayOpen && (
          <SelectField
            label="断网可写宽限期"
            hint={`断网后要记账，先退出登录，再用离线解锁码打开账本。离上次联网超过这些天，就只能查看${isOwner ? "" : "。只有店主可以修改"}`}
            disabled={!isOwner}
            value={String(settings.offlineWriteDays ?? 7)}
            onChange={(text) => updateSettings({ offlineWriteDays: Number(text) })}
          >
            {WRITE_DAYS.map(([days, label]) => (
              <option key={days} value={days}>
                {label}
              </option>
            ))}
          </SelectField>
        )}
      </div>
      <div className="told">
        <p className="note">
          离线期间新建 / 修改的账目先存在本机，联网登录后自动补传；期间不进行多店切换与 AI 等云端功能。
        </p>
        <Button onClick={onSetCode}>重新设置离线解锁码</Button>
      </div>
    </Card>
  );
}
