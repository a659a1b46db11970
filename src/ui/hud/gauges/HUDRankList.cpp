/*
 * Builds the rows of the ranking and moves them as the cars overtake each other. SetupRace and
 * SetupDaily clear the list, copy the prefab for each racer and put the rows in place without a
 * slide. In a race, each frame compares the ranks with the cars and takes over the new ones if the
 * difference has lasted; this marks the positions as dirty, and the rows slide until all have
 * arrived. Leaderboard rows have no car, so they keep the ranks they were bound with.
 */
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

static int RankOf(const KovraEngine::DriftCar& car) { return car.CurrentRacePosition + 1; }

template <class T> Ref<HUDRankListItem> HUDRankList::AddRow(const T& racer) {
  Ref<HUDRankListItem> row = m_RankItemPrefab->object->Copy(object)->Get<HUDRankListItem>();
  // ShowRows leaves the prefab inactive, so a copy made for a later race has to be switched on.
  row->object->SetActive(true);
  row->Bind(racer);
  mRankItemList.push_back(row);
  return row;
}

void HUDRankList::SetupRace(const Cars& cars) {
  ClearList();
  mCars = cars;
  for (auto& car : cars)
    if (car) AddRow(car)->UpdateRank(RankOf(*car));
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
}

void HUDRankList::ClearList() {
  for (auto& row : mRankItemList)
    if (row) row->object->Destroy();
  mRankItemList.clear();
  mCars.clear();
  mLastUpdateTime = 0;
}

std::optional<int> HUDRankList::PlayerPosition() const {
  if (GetGameTimeElapsed() < startDuration) return std::nullopt;  // the list follows the race only slowly at the start
  for (auto& row : mRankItemList)
    if (const auto car = row ? row->BoundCar() : nullptr; car && car->IsPlayer) return row->Rank();
  return std::nullopt;
}

static bool IsOutdated(const Ref<HUDRankListItem>& row) { return row->BoundCar() && row->Rank() != RankOf(*row->BoundCar()); }

void HUDRankList::TryUpdateRankings() {
  const float time = GetGameTimeElapsed();
  // Without this, going back from 20 s to 15 s would block changes of the order until 20.4 s.
  mLastUpdateTime = std::min(mLastUpdateTime, time);  // continuing after a wreck sets the race time back
  if (time < MinRaceTime) return;
  const bool matchesRace = std::ranges::none_of(mRankItemList, IsOutdated);
  if (!matchesRace) {
    const float minDuration = time < startDuration ? UpdateRateMax : UpdateRateMin;  // s, despite the names
    // mLastUpdateTime stands still while the orders differ. If they last matched at 10 s, the rows
    // change at 10.4 s; if the old order returns at 10.2 s, the wait starts again from there.
    const bool hasLasted = time - mLastUpdateTime >= minDuration;
    if (!hasLasted) return;
    UpdateListItemRankings();
  }
  mLastUpdateTime = time;
}

void HUDRankList::UpdateListItemRankings() {
  const bool hasRivals = mCars.size() > 1 && mCars[0] && mCars[1];
  const bool areUnranked = hasRivals && mCars[0]->CurrentRacePosition == mCars[1]->CurrentRacePosition;
  if (areUnranked) return;  // the race hasn't calculated the positions yet
  for (auto& row : mRankItemList) {
    if (!IsOutdated(row)) continue;
    row->UpdateRank(RankOf(*row->BoundCar()));
    mListItemPositionsDirty = true;
  }
}

void HUDRankList::UpdateListItemPositions(Transition transition) {
  // An instant update ignores the flag, because new rows haven't been placed yet and nothing has
  // marked them as dirty.
  if (transition == Transition::Animated && !mListItemPositionsDirty) return;
  mListItemPositionsDirty = false;
  for (auto& row : mRankItemList)
    if (SlideRow(*row, transition)) mListItemPositionsDirty = true;
}

bool HUDRankList::SlideRow(HUDRankListItem& row, Transition transition) {
  const Vector2 position = row.rect.AnchoredPosition();
  const float rowHeight = std::trunc(row.rect.Height() + m_Spacing);
  // The leader is at 0 and the others below it: with a height of 36.5 and a spacing of 4, a row
  // takes 40 units, and rank 3 is at -80.
  const float targetY = float(1 - row.Rank()) * rowHeight;
  constexpr float slideRate = 5;  // 1/s; the higher, the faster the rows slide
  float y = transition == Transition::Instant ? targetY : Lerp(position.y, targetY, Clock::realDelta * slideRate);
  // Each step covers only a part of the remaining distance, so the row is snapped to its target at
  // the end; this lets the dirty flag clear.
  const bool hasArrived = std::abs(y - targetY) < .01f;
  if (hasArrived) y = targetY;
  row.rect.SetAnchoredPosition({position.x, y});

  // Fades rows on their way down, since the overtaking row covers them.
  const float rowsToFall = (y - targetY) / rowHeight;
  constexpr float invisibleFrom = .5f;  // rows
  // A row that falls from rank 1 to 2 starts one row too high and is invisible; a quarter of a row
  // above its target its alpha is .5, and on arrival 1. For rising rows the value is negative, so
  // they stay opaque.
  if (const Ref<CanvasGroup> group = row.object->Get<CanvasGroup>()) group->SetAlpha(1 - Clamp01(rowsToFall / invisibleFrom));
  return !hasArrived;
}

}  // namespace UI
