#include "ui/hud/HUDStatisticsManager.h"
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/session/GameEngine.h"

using namespace engine;

namespace UI {

REGISTER(HUDStatisticsManager);

static constexpr float Overlap = 5;          // units by which two labels overlap
static constexpr float CloseUpDelay = .15f;  // s until the gap of a removed label closes

void HUDStatisticsManager::StatQueueItem::ResetLifeTime() { lifeTime = Stat->lifeTime; }

void HUDStatisticsManager::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(HUDStatisticsTemplate);
}

void HUDStatisticsManager::AtCreation() {
  HUDStatistic::LeftAnchored = UserSettingsData::MinimapPositionInverted();
  auto& sheet = Data_Gameplay::StatsTracking();
  for (const Row<DStatsTracking> stat : sheet) {
    if (stat->id == sheet.BoostTime()->id) continue;
    const Ref<HUDStatistic> label = HUDStatisticsTemplate->object->Copy(object)->Get<HUDStatistic>();
    label->object->name = stat->id;
    label->Init(stat);
    label->object->SetActive(false);
    HUDStatistics[stat->id] = label;
  }
}

void HUDStatisticsManager::AtEnable() {
  HUDStatisticsTemplate->object->SetActive(false);
  animationInProgress = false;
  GameEvents::EngineHUDEventTriggered.Add<&HUDStatisticsManager::OnHudEvent>(this);
  statsOnScreen.clear();  // the race may have been restarted
  for (auto& [id, label] : HUDStatistics) label->Reset();
}

void HUDStatisticsManager::AtDisable() { GameEvents::EngineHUDEventTriggered.Remove<&HUDStatisticsManager::OnHudEvent>(this); }

void HUDStatisticsManager::OnHudEvent(const EngineHUDEvent& event) {
  if (event.eventType != HUD_EVENT_TYPE::statsUpdate) return;
  if (!GameEngine::currentRace.Get() || GameEngine::currentRace->IsFirstTutorialRace()) return;
  if (const auto* stat = std::any_cast<Row<DStatsTracking>>(&event.eventObject)) UpdateTotal(*stat, event.eventParam);
}

void HUDStatisticsManager::UpdateTotal(Row<DStatsTracking> stat, float total) {
  const auto found = HUDStatistics.find(stat->id);
  if (found == HUDStatistics.end()) return;
  if (auto queued = statsOnScreen.find(stat->id); queued != statsOnScreen.end()) {
    queued->second.Value = total;
    return;
  }
  HUDStatistic& label = *found->second;
  using enum HUDStatistic::State;
  if (label.CurrentState() == AnimatingIn || label.CurrentState() == AnimatingOut) return;
  if (!RegisterReport(*stat, label, total)) return;

  StatQueueItem& item = statsOnScreen[stat->id];
  item = {stat, total};
  item.ResetLifeTime();
  // The label counts from the minimum.
  label.ValueOffset = total > 0 ? total - stat->minDisplayValue : 0;
  label.SetValue(stat->minDisplayValue);
}

// Remembers the first report of a hidden label. The label appears once the total has grown by a minimum since then, so that short
// drifts aren't mentioned. The minimum also serves as a duration in s.
bool HUDStatisticsManager::RegisterReport(const DStatsTracking& stat, HUDStatistic& label, float total) {
  if (!stat.instantDisplay) {
    const bool isFirstReport = label.TimeAppeared == 0;
    if (isFirstReport) {
      label.CurrentValue = total;
      label.TimeAppeared = Timers::GameTime();
      return false;
    }
    if (Timers::GameTime() - label.TimeAppeared <= stat.minDisplayValue) return false;
  }
  label.TimeAppeared = 0;
  return total - label.CurrentValue >= stat.minDisplayValue;
}

void HUDStatisticsManager::AfterFrame() {
  if (!GameEngine::IsInstantiated() || GameEngine::Instance()->EngineState() != ENGINESTATE::running) return;
  for (auto it = statsOnScreen.begin(); it != statsOnScreen.end();)
    if (Update(it->second, *HUDStatistics.at(it->first))) it = statsOnScreen.erase(it);
    else ++it;
}

bool HUDStatisticsManager::Update(StatQueueItem& item, HUDStatistic& label) {
  if (label.object->IsSwitchedOn()) item.lifeTime -= Timers::UIDT();
  else if (!animationInProgress) ShowLabel(label);
  if (!item.Expired()) {
    const float value = item.Value - label.ValueOffset;
    if (value != label.CurrentValue) item.ResetLifeTime();
    label.SetValue(value);
    return false;
  }
  if (animationInProgress) return false;
  HideLabel(label);
  return true;
}

template <class F> void HUDStatisticsManager::EachVisibleLabel(F call) {
  for (auto& [id, label] : HUDStatistics)
    if (label->object->IsSwitchedOn()) call(*label);
}

void HUDStatisticsManager::ShowLabel(HUDStatistic& label) {
  animationInProgress = true;
  EachVisibleLabel([&](HUDStatistic& other) { other.MoveRelativeVertical(Overlap - other.Height()); });
  label.rect.SetAnchoredPosition(HUDStatisticsTemplate->rect.AnchoredPosition());  // at the top in both orientations
  label.object->SetActive(true);
  label.AnimateIn(To(this, [this] { animationInProgress = false; }));
}

void HUDStatisticsManager::HideLabel(HUDStatistic& label) {
  animationInProgress = true;
  EachVisibleLabel([&](HUDStatistic& other) {
    if (other.rect.LocalPosition().y < label.rect.LocalPosition().y)
      other.MoveRelativeVertical(label.Height() - Overlap, /*callback=*/nullptr, CloseUpDelay);
  });
  label.AnimateOut(To(this, [this] { animationInProgress = false; }));
}

}  // namespace UI
