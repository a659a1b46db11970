#include "ui/hud/HUDStatisticsManager.h"
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/session/GameEngine.h"

using namespace engine;

namespace UI {

REGISTER(HUDStatisticsManager);

// The height in units that a label takes in the column.
static float RowHeight(const HUDStatistic& label) {
  constexpr float overlap = 5;  // units by which two neighbouring labels overlap
  return label.Height() - overlap;
}

void HUDStatisticsManager::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(HUDStatisticsTemplate);
}

void HUDStatisticsManager::AtCreation() {
  HUDStatistic::LeftAnchored = UserSettingsData::MinimapPositionInverted();
  auto& sheet = Data_Gameplay::StatsTracking();
  for (const Row<DStatsTracking> stat : sheet) {
    if (stat->id == sheet.BoostTime()->id) continue;  // the boost bar shows it already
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
  // Removes the statistics of the previous attempt, in case the race has been restarted.
  firstReports.clear();
  statsOnScreen.clear();
  for (auto& [id, label] : HUDStatistics) label->Reset();
}

void HUDStatisticsManager::AtDisable() { GameEvents::EngineHUDEventTriggered.Remove<&HUDStatisticsManager::OnHudEvent>(this); }

void HUDStatisticsManager::OnHudEvent(const EngineHUDEvent& event) {
  if (event.eventType != HUD_EVENT_TYPE::statsUpdate) return;
  if (!GameEngine::currentRace || GameEngine::currentRace->IsFirstTutorialRace()) return;
  UpdateTotal(std::any_cast<Row<DStatsTracking>>(event.eventObject), event.eventParam);
}

void HUDStatisticsManager::UpdateTotal(Row<DStatsTracking> stat, float total) {
  if (auto shown = statsOnScreen.find(stat->id); shown != statsOnScreen.end()) {  // visible, or waiting for its turn
    shown->second.Value = total;
    return;
  }
  const auto label = HUDStatistics.find(stat->id);
  const bool canAppear = label != HUDStatistics.end() && label->second->CurrentState() != HUDStatistic::State::AnimatingOut;
  if (canAppear && ReportIsWorthShowing(*stat, total)) StartShowing(stat, total);
}

// The label first shows the statistic's minimum, and counts up from there.
void HUDStatisticsManager::StartShowing(Row<DStatsTracking> stat, float total) {
  const float minimum = stat->minDisplayValue;
  statsOnScreen[stat->id] = {.Stat = stat, .Value = total, .ValueOffset = total - minimum, .lifeTime = stat->lifeTime};
  HUDStatistics.at(stat->id)->SetValue(minimum);
}

// Drifts and jumps are counted in seconds. Short drifts and jumps aren't shown: the label appears after minDisplayValue seconds
// without a break. If there was no break, the total has grown by that many seconds since the first report.
bool HUDStatisticsManager::ReportIsWorthShowing(const DStatsTracking& stat, float total) {
  if (stat.instantDisplay) return total >= stat.minDisplayValue;
  const auto found = firstReports.find(stat.id);
  if (found == firstReports.end()) {
    firstReports[stat.id] = {.time = Timers::GameTime(), .total = total};
    return false;
  }
  const FirstReport first = found->second;
  if (Timers::GameTime() - first.time <= stat.minDisplayValue) return false;
  firstReports.erase(found);
  return total - first.total >= stat.minDisplayValue;
}

void HUDStatisticsManager::AfterFrame() {
  if (!GameEngine::IsInstantiated() || GameEngine::Instance()->EngineState() != ENGINESTATE::running) return;
  // Labels appear and disappear one at a time, so each may have to wait for the last animation.
  for (auto it = statsOnScreen.begin(); it != statsOnScreen.end();) {
    auto& [id, item] = *it;
    HUDStatistic& label = *HUDStatistics.at(id);
    if (label.object->IsSwitchedOn()) item.lifeTime -= Timers::UIDT();
    else if (!animationInProgress) ShowLabel(label);
    if (!item.Expired()) UpdateValue(item, label);
    if (item.Expired() && !animationInProgress) {
      HideLabel(label);
      it = statsOnScreen.erase(it);
    } else ++it;
  }
}

void HUDStatisticsManager::UpdateValue(StatQueueItem& item, HUDStatistic& label) {
  const float value = item.Value - item.ValueOffset;
  if (value != label.CurrentValue()) item.ResetLifeTime();
  label.SetValue(value);
}

template <class F> void HUDStatisticsManager::EachVisibleLabel(F call) {
  for (auto& [id, label] : HUDStatistics)
    if (label->object->IsSwitchedOn()) call(*label);
}

void HUDStatisticsManager::ShowLabel(HUDStatistic& label) {
  animationInProgress = true;
  EachVisibleLabel([&](HUDStatistic& other) { other.MoveRelativeVertical(-RowHeight(label)); });
  label.rect.SetAnchoredPosition(HUDStatisticsTemplate->rect.AnchoredPosition());  // new labels appear at the top
  label.object->SetActive(true);
  label.AnimateIn(To(this, [this] { animationInProgress = false; }));
}

void HUDStatisticsManager::HideLabel(HUDStatistic& label) {
  constexpr float closeUpDelay = .15f;  // time in s until the labels below begin to move up, to close the gap
  animationInProgress = true;
  EachVisibleLabel([&](HUDStatistic& other) {
    const bool isBelow = other.rect.LocalPosition().y < label.rect.LocalPosition().y;
    if (isBelow) other.MoveRelativeVertical(RowHeight(label), closeUpDelay);
  });
  label.AnimateOut(To(this, [this] { animationInProgress = false; }));
}

}  // namespace UI
