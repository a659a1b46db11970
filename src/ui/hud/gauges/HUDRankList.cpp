#include "ui/hud/gauges/HUDRankList.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/widgets/DynamicText.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/hud/HUDStrings.h"

using namespace engine;

namespace UI {

REGISTER(HUDRankList);
REGISTER(HUDRankListItem);

// ---- a row

void HUDRankListItem::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_PlayerName);
  FIELD(m_RacePositionText);
  OPTIONAL(m_AvatarImage);
}

void HUDRankListItem::Bind(Car car) {
  mCar = car;
  mRank = -1;
  if (car->ghost) car->ghost->LoadAvatar(To<&HUDRankListItem::SetAvatarImage>(this));
  if (car->IsPlayer) SetAsPlayer(/*entry=*/nullptr);
  else SetAsRaceOpponent();
}
void HUDRankListItem::Bind(Entry entry) {
  if (!entry) return;
  mRank = -1;
  entry->GetAvatar(To<&HUDRankListItem::SetAvatarImage>(this));
  if (entry->UserID() == Storage::User().UserID()) SetAsPlayer(entry);
  else SetAsLeaderboardOpponent(entry);
}

void HUDRankListItem::Show(const std::string& name, Color color) {
  m_PlayerName->SetText(name);
  m_PlayerName->SetColor(color);
  m_RacePositionText->SetColor(color);
}

static std::string DistanceOrName(const HUDRankListItem::Entry& entry, const std::string& name) {
  return entry && entry->Score() > 0 ? StringHelpers::FormatDistance(float(entry->Score())) : name;
}

void HUDRankListItem::SetAsPlayer(Entry entry) {
  Show(DistanceOrName(entry, UICopy::GameEnd_You()->copy()), UIColors::HUD_Yellow);
  if (entry) UpdateRank(entry->Rank(), Redraw::Always);
}
void HUDRankListItem::SetAsRaceOpponent() { Show(mCar->ghost ? mCar->ghost->userName : "UNKNOWN RACER", UIColors::Font_White); }
void HUDRankListItem::SetAsLeaderboardOpponent(Entry entry) {
  Show(DistanceOrName(entry, entry->UserName()), UIColors::Font_White);
  UpdateRank(entry->Rank(), Redraw::Always);
}

void HUDRankListItem::UpdateRank(int rank, Redraw redraw) {
  static const HUDStrings strings(5, "0");
  if (mRank == rank && redraw == Redraw::IfChanged) return;
  mRank = rank;
  m_RacePositionText->SetText(rank < strings.Capacity() ? strings.Get(rank) : std::to_string(rank));
}

void HUDRankListItem::SetAvatarImage(Ref<Texture> texture, bool isResource) {
  if (!IsDestroyed() && m_AvatarImage) {
    m_AvatarImage->SetTexture(texture);
    isAvatarResource = isResource;
  } else if (isResource) Assets::UnloadResourcesTexture(texture);
}
void HUDRankListItem::AtDestruction() {
  if (isAvatarResource) Assets::UnloadResourcesTexture(m_AvatarImage);
}

// ---- the list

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

int HUDRankList::PlayerPosition() const {
  if (GetGameTimeElapsed() < startDuration) return 0;
  for (auto& row : mRankItemList)
    if (const auto car = row ? row->BoundCar() : nullptr; car && car->IsPlayer) return row->Rank();
  return 0;
}

static bool HasMoved(const Ref<HUDRankListItem>& row) {
  return row->BoundCar() && row->Rank() != row->BoundCar()->CurrentRacePosition + 1;
}

void HUDRankList::TryUpdateRankings() {
  const float time = GetGameTimeElapsed();
  mLastUpdateTime = std::min(mLastUpdateTime, time);  // continuing after a wreck sets the race time back
  const float timeSinceUpdate = time - mLastUpdateTime;
  if (!mHasBindings || time < MinRaceTime) return;
  // Rows move only once a change of positions has lasted for a moment, and for longer just after the start.
  const float delay = time < startDuration ? UpdateRateMax : UpdateRateMin;
  if (timeSinceUpdate < delay && std::ranges::any_of(mRankItemList, HasMoved)) return;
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
  for (auto& row : mRankItemList) {
    const Vector2 position = row->rect.AnchoredPosition();
    const float rowHeight = std::trunc(row->rect.Height() + m_Spacing);
    const float target = float(1 - row->Rank()) * rowHeight;
    float y = transition == Transition::Instant ? target : Lerp(position.y, target, Clock::realDelta * 5);
    if (std::abs(y - target) < .01f) y = target;
    else mListItemPositionsDirty = true;
    row->rect.SetAnchoredPosition({position.x, y});
    // Fades rows on their way down, since the overtaking row covers them.
    if (const Ref<CanvasGroup> group = row->object->Get<CanvasGroup>()) group->SetAlpha(1 - Clamp01(2 * (y - target) / rowHeight));
  }
}

}  // namespace UI
