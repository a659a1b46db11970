#include "ui/hud/gauges/HUDRankList.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using namespace engine;

namespace UI {

REGISTER(HUDRankList);

void HUDRankList::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_RankItemPrefab);
  FIELD(m_Spacing);
}

float HUDRankList::GetGameTimeElapsed() { return GameEngine::IsInstantiated() ? GameEngine::Instance()->TimeElapsed() : 0; }

template <class T> Ref<HUDRankListItem> HUDRankList::AddRow(const T& racer) {
  Ref<HUDRankListItem> row = m_RankItemPrefab->object->Copy(object)->Get<HUDRankListItem>();
  row->object->SetActive(true);
  row->Bind(racer);
  mRankItemList.push_back(row);
  return row;
}

void HUDRankList::SetupRace(const Cars& cars) {
  mLastUpdateTime = 0;
  ClearList();
  mCars = cars;
  for (auto& car : cars)
    if (car) AddRow(car)->UpdateRank(car->CurrentRacePosition + 1);
  ShowRows();
}

void HUDRankList::SetupDaily() {
  ClearList();
  const UserProgressData& progress = Storage::User().ProgressData();
  if (const Shared<ChallengeInfo> challenge = progress.GetChallengeInfo(progress.currentGameMode))
    for (auto& player : challenge->TopPlayers())
      if (player) AddRow(player);
  ShowRows();
}

void HUDRankList::ShowRows() {
  UpdateListItemPositions(Transition::Instant);
  m_RankItemPrefab->object->SetActive(false);
  mHasBindings = true;
}

void HUDRankList::ClearList() {
  for (auto& row : mRankItemList)
    if (row) row->object->Destroy();
  mRankItemList.clear();
  mCars.clear();
  mHasBindings = false;
}

std::optional<int> HUDRankList::PlayerPosition() const {
  if (GetGameTimeElapsed() < startDuration) return std::nullopt;
  for (auto& row : mRankItemList)
    if (const auto car = row ? row->BoundCar() : nullptr; car && car->IsPlayer) return row->Rank();
  return std::nullopt;
}

static bool HasMoved(const Ref<HUDRankListItem>& row) {
  return row->BoundCar() && row->Rank() != row->BoundCar()->CurrentRacePosition + 1;
}

void HUDRankList::TryUpdateRankings() {
  const float time = GetGameTimeElapsed();
  mLastUpdateTime = std::min(mLastUpdateTime, time);  // continuing after a wreck sets the race time back
  if (!mHasBindings || time < MinRaceTime) return;
  // While the list matches the race, mLastUpdateTime follows the time. So it tells for how long new positions have lasted.
  const float minDuration = time < startDuration ? UpdateRateMax : UpdateRateMin;
  if (time - mLastUpdateTime < minDuration && std::ranges::any_of(mRankItemList, HasMoved)) return;
  UpdateListItemRankings();
  mLastUpdateTime = time;
}

void HUDRankList::UpdateListItemRankings() {
  if (mCars.empty()) return;
  // Equal positions: they haven't been calculated yet.
  if (mCars.size() > 1 && mCars[0] && mCars[1] && mCars[0]->CurrentRacePosition == mCars[1]->CurrentRacePosition) return;
  for (auto& row : mRankItemList) {
    if (!HasMoved(row)) continue;
    row->UpdateRank(row->BoundCar()->CurrentRacePosition + 1);
    mListItemPositionsDirty = true;
  }
}

void HUDRankList::UpdateListItemPositions(Transition transition) {
  if (transition == Transition::Animated) {
    if (!mListItemPositionsDirty) return;
    mListItemPositionsDirty = false;
  }
  for (auto& row : mRankItemList) SlideRow(*row, transition);
}

void HUDRankList::SlideRow(HUDRankListItem& row, Transition transition) {
  const Vector2 position = row.rect.AnchoredPosition();
  const float rowHeight = std::trunc(row.rect.Height() + m_Spacing);
  const float targetY = float(1 - row.Rank()) * rowHeight;
  float y = transition == Transition::Instant ? targetY : Lerp(position.y, targetY, Clock::realDelta * 5);
  if (std::abs(y - targetY) < .01f) y = targetY;
  else mListItemPositionsDirty = true;
  row.rect.SetAnchoredPosition({position.x, y});

  // Fades rows on their way down, since the overtaking row covers them.
  const float rowsToFall = (y - targetY) / rowHeight;
  if (const Ref<CanvasGroup> group = row.object->Get<CanvasGroup>()) group->SetAlpha(1 - Clamp01(2 * rowsToFall));
}

}  // namespace UI
