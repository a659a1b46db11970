#include "engine/animation/Tween.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/lists/ScrollRectNoMultiTouch.h"
#include "ui/events/RacesChapterItem.h"
#include "ui/events/RacesChaptersModule.h"
#include "ui/events/RacesLevelItem.h"
#include "ui/events/RacesRewardItem.h"

using namespace engine;

namespace {

// Distances along the road, between the middles of neighbouring items, in units. Races have the same distance in both orientations:
// LEVEL_ITEM_GAP.
struct RoadLayout {
  float startToChapter;
  float chapterToRace;
  float lockedChapterToChapter;
  float extraBeforeReward;  // between the last race and the reward, in addition to LEVEL_ITEM_GAP
  float rewardToChapter;
  float claimedRewardToChapter;  // claimed rewards are hidden
};
constexpr RoadLayout portraitRoad{
    .startToChapter = 545,
    .chapterToRace = 298,
    .lockedChapterToChapter = 342,
    .extraBeforeReward = 195,
    .rewardToChapter = 385,
    .claimedRewardToChapter = 0,
};
constexpr RoadLayout landscapeRoad{
    .startToChapter = 965,
    .chapterToRace = 197,
    .lockedChapterToChapter = 437,
    .extraBeforeReward = 0,
    .rewardToChapter = 625,
    .claimedRewardToChapter = 360,
};
const RoadLayout& CurrentLayout() { return IsPortrait() ? portraitRoad : landscapeRoad; }

// Where an item stands beside the road, in units.
struct ItemPlace {
  float portraitX;  // distance from the middle of the road, to either side
  float upperY;     // in landscape above the road; from the upper edge of the container
  float lowerY;     // in landscape below the road; from the same edge
};
constexpr ItemPlace unlockedChapterPlace{.portraitX = 98, .upperY = -489, .lowerY = -489};  // the road passes through the item
constexpr ItemPlace lockedChapterPlace{.portraitX = 98, .upperY = -502, .lowerY = -527};
constexpr ItemPlace levelPlace{.portraitX = 274, .upperY = -179, .lowerY = -599};
constexpr ItemPlace rewardPlace{.portraitX = 0, .upperY = -190, .lowerY = -647};
constexpr ItemPlace claimableRewardPlace{.portraitX = 0, .upperY = -90, .lowerY = -710};  // has a button and needs more room

Vector2 PositionOf(const ItemPlace& place, RoadSide side, float distance) {
  if (IsPortrait()) return {Towards(side, place.portraitX), -distance};
  return {distance, side == RoadSide::RightOrAbove ? place.upperY : place.lowerY};
}

// Adds a copy of an item's template, which is anchored to the start of the road.
template <class T>
Ref<T> AddItem(Ref<T> base, Ref<RectTransform> container, const ItemPlace& place, RoadSide side, float distance) {
  const Ref<T> item = base->object->Copy(container->object)->template Get<T>();
  item->object->SetActive(true);
  item->rect.SetPivot({.5f, .5f});  // distances count from the middle
  item->rect.SetAnchoredPosition(PositionOf(place, side, distance));
  return item;
}

}  // namespace

void RacesChaptersModule::Build() {
  constexpr float landscapeHeight = 842, landscapeY = 401;  // height and position of the road's container, in units
  RemoveItems();
  const float roadLength = AddItems();
  if (IsPortrait()) container->SetHeight(roadLength);
  else {
    container->SetSize({roadLength, landscapeHeight});
    container->SetAnchoredPosition({container->AnchoredPosition().x, landscapeY});
  }

  // Chapters are drawn above races, and races above rewards.
  for (auto& level : levels) level->object->SetAsLastSibling();
  for (auto& chapter : chapters) chapter->object->SetAsLastSibling();
}

float RacesChaptersModule::AddItems() {
  const RoadLayout& layout = CurrentLayout();
  const Row<DSpecialEvent> ladder = series->SpecialEvent();
  float distance = layout.startToChapter;
  RoadSide side = RoadSide::RightOrAbove;
  for (int i = 0; i < int(ladder->rounds.size()); ++i) {
    const Row<DLadderRound> round = ladder->rounds[size_t(i)];
    const Chapter chapter = AddChapter(round, i, side, distance);
    if (ladder->IsRoundUnlocked(round)) distance = AddLevelsAndReward(chapter, i, side, distance + layout.chapterToRace);
    else distance += layout.lockedChapterToChapter;
    side = Opposite(side);
  }
  return distance;
}

float RacesChaptersModule::AddLevelsAndReward(Chapter chapter, int chapterIndex, RoadSide chapterSide, float distance) {
  const RoadLayout& layout = CurrentLayout();
  const Row<DLadderRound> round = chapter->Round();
  for (size_t i = 0; i < round->races.size(); ++i) {
    AddLevel(round->races[i], round, SideOfRace(chapterSide, i), distance);
    distance += LEVEL_ITEM_GAP;
  }
  distance += layout.extraBeforeReward;

  const bool isRewardClaimed = round->AreAllRacesComplete() && !series->IsCaseClaimable(round);
  if (isRewardClaimed) {
    chapter->HideReward();
    return distance + layout.claimedRewardToChapter;
  }
  AddReward(round, chapterIndex, SideOfRace(chapterSide, round->races.size()), distance);
  return distance + layout.rewardToChapter;
}

void RacesChaptersModule::RemoveItems() {
  for (auto& item : chapters) item->object->Destroy();
  for (auto& item : levels) item->object->Destroy();
  for (auto& item : rewards) item->object->Destroy();
  chapters.clear();
  levels.clear();
  rewards.clear();
  claimableCase = nullptr;
}

RacesChaptersModule::Chapter RacesChaptersModule::AddChapter(Row<DLadderRound> round, int index, RoadSide side, float distance) {
  const bool isUnlocked = round->ladder->IsRoundUnlocked(round);
  const ItemPlace& place = isUnlocked ? unlockedChapterPlace : lockedChapterPlace;
  const Chapter item = AddItem(baseChapterItem, container, place, side, distance);
  item->OnTimerExpired = To<&RacesChaptersModule::OnChapterTimerExpired>(this);
  item->Initialize(*series, round, index, side);
  chapters.push_back(item);
  return item;
}

void RacesChaptersModule::AddLevel(Row<DRace> race, Row<DLadderRound> round, RoadSide side, float distance) {
  const Level item = AddItem(baseLevelItem, container, levelPlace, side, distance);
  item->OnItemClick = To<&RacesChaptersModule::OnLevelClick>(this);
  item->Initialize(*series, race, round, side);
  levels.push_back(item);
}

void RacesChaptersModule::AddReward(Row<DLadderRound> round, int chapterIndex, RoadSide side, float distance) {
  const bool isClaimable = series->IsCaseClaimable(round);
  const Reward item = AddItem(baseRewardItem, container, isClaimable ? claimableRewardPlace : rewardPlace, side, distance);
  item->OnItemClick = To<&RacesChaptersModule::OnRewardClick>(this);
  item->Initialize(*series, round, chapterIndex, side);
  rewards.push_back(item);
  if (isClaimable) claimableCase = item;
}

// ---- scrolling

void RacesChaptersModule::ScrollTo(engine::RectTransform& item, float duration) {
  const Vector2 viewSize = scrollRect->rect.Size();
  const Vector2 itemPosition = item.AnchoredPosition();  // position from the upper left corner of the container; y points up
  Vector2 target = container->AnchoredPosition();
  if (IsPortrait()) target.y = -itemPosition.y - viewSize.y / 2;
  else target.x = viewSize.x / 2 - itemPosition.x;
  scrollRect->StopMovement();
  if (duration > 0) Tween::AnchorMove(container, target, duration)->SetEase(Ease::InOutQuart);
  else container->SetAnchoredPosition(target);
}

// Parallax: the pictures move a little slower than the road, depending on how far they are from the middle of the screen.
void RacesChaptersModule::EachFrame() {
  UIModule::EachFrame();
  if (!IsPortrait() || !IsOpen()) return;
  const float halfHeight = scrollRect->rect.Size().y / 2;
  for (auto& level : levels) {
    const float distanceFromTop = -level->rect.AnchoredPosition().y - container->AnchoredPosition().y;
    level->ShiftContainer((halfHeight - distanceFromTop) / halfHeight);
  }
}
