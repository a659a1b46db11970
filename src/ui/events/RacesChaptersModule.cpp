#include "ui/events/RacesChaptersModule.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/Copy/FloatingText.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/lists/ScrollRectNoMultiTouch.h"
#include "toolkit/widgets/FloatingText.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/RacesChapterItem.h"
#include "ui/events/RacesLevelItem.h"
#include "ui/events/RacesRewardItem.h"
#include "ui/home/Header.h"

using namespace engine;

REGISTER(RacesChaptersModule);

void RacesChaptersModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(scrollRect);
  FIELD(container);
  FIELD(eventImage);
  FIELD(carLabel);
  FIELD(baseChapterItem);
  FIELD(baseLevelItem);
  FIELD(baseRewardItem);
}

void RacesChaptersModule::AtCreation() {
  UIModule::AtCreation();
  baseChapterItem->object->SetActive(false);
  baseLevelItem->object->SetActive(false);
  baseRewardItem->object->SetActive(false);
}
void RacesChaptersModule::AtDestruction() {
  if (eventImage->GetTexture()) Assets::UnloadResourcesTexture(eventImage);
  UIModule::AtDestruction();
}
void RacesChaptersModule::AtEnable() {
  ResponsiveOrientationTrigger::OnChanged.Add<&RacesChaptersModule::OnOrientationChanged>(this);
}
void RacesChaptersModule::AtDisable() {
  ResponsiveOrientationTrigger::OnChanged.Remove<&RacesChaptersModule::OnOrientationChanged>(this);
}

// ---- opening and closing

// True if the player comes from a race of a series and has won it. The game's modes and the home screen set these fields.
static bool HasJustWon(const UserProgressData& progress) {
  const Row<DGameMode> mode = progress.previousGameMode;
  const bool wasSeries = mode && mode->GameMode() == eGameMode::SpecialEvent;
  return wasSeries && progress.previousRace && progress.didWinRaceSinceMenu;
}

void RacesChaptersModule::OnOpen() {
  UIModule::OnOpen();
  UI::Header::SetInfoPanelVisible(true);
  UserProgressData& progress = Progress();
  completedRace = HasJustWon(progress) && series->GetTotalProgress() > 0 ? CompletedRace::Won : CompletedRace::None;
  progress.didWinRaceSinceMenu = false;
  progress.currentGameMode = series->GameMode();

  const Row<DCar> car = series->SpecialEvent()->EventCar();
  carLabel->SetText(car ? car->NameSplit() : "");
  if (!eventImage->GetTexture())
    eventImage->SetTexture(Assets::LoadTexture(ResourceDirectory::uiLiveEvents, "HeroEscort_LadderTop"));  // shared by all series
  Build();
  Track({"Chapter", std::to_string(series->CurrentRoundIndex() + 1)});
}

void RacesChaptersModule::OnClose() {
  UI::Header::SetInfoPanelVisible(true, {.showOnlyCashAndGold = !IsPortrait()});  // back to the header of the Events tab
  UIModule::OnClose();
  StopRoutines();
  RemoveItems();
  Track({"SpecialEvent", series->ID(), "Close"});
}

void RacesChaptersModule::Refresh(RacesRefreshOptions options) {
  completedRace = options.skippedRace ? CompletedRace::Skipped : CompletedRace::None;
  Build();
}

void RacesChaptersModule::OnOrientationChanged(bool) {
  if (!IsOpen()) return;
  Tween::KillAll(container);
  Refresh();  // scrolls to the next race, whose place has changed, but doesn't unlock it with an animation again
  UI::Header::SetInfoPanelVisible(true);
}

void RacesChaptersModule::Track(const std::vector<std::string>& labels) const {
  Data_Common::Tracking().Hero_Escort()->LogEvent({.category = {"SpecialEvent"}, .action = {"Press"}, .label = labels});
}

// ---- layout

namespace {

// Lengths along the road, in units.
struct RoadLayout {
  float start;            // length before the first chapter
  float unlockedChapter;  // length of an unlocked chapter before its races
  float lockedChapter;
  float afterRaces;     // from the last race to the reward
  float reward;         // from the reward to the next chapter
  float claimedReward;  // the same after the reward was claimed, and is hidden
};
constexpr RoadLayout portraitRoad{
    .start = 545, .unlockedChapter = 298, .lockedChapter = 342, .afterRaces = 195, .reward = 385, .claimedReward = 0};
constexpr RoadLayout landscapeRoad{
    .start = 965, .unlockedChapter = 197, .lockedChapter = 437, .afterRaces = 0, .reward = 625, .claimedReward = 360};
const RoadLayout& CurrentLayout() { return IsPortrait() ? portraitRoad : landscapeRoad; }

// Where an item stands beside the road, in units.
struct ItemPlace {
  float portraitX;  // distance from the middle of the road, to either side
  float upperY;     // landscape, for items above the road; from the upper edge of the container
  float lowerY;     // landscape, for items below the road; from the same edge
};
constexpr ItemPlace chapterPlace{.portraitX = 98, .upperY = -502, .lowerY = -527};
constexpr ItemPlace levelPlace{.portraitX = 274, .upperY = -179, .lowerY = -599};
constexpr ItemPlace rewardPlace{.portraitX = 0, .upperY = -190, .lowerY = -647};
constexpr ItemPlace claimableRewardPlace{.portraitX = 0, .upperY = -90, .lowerY = -710};  // has a button and needs more room

Vector2 PositionOf(const ItemPlace& place, RoadSide side, float distance) {
  if (IsPortrait()) return {Towards(side, place.portraitX), -distance};
  return {distance, side == RoadSide::RightOrAbove ? place.upperY : place.lowerY};
}

// distance: along the road
template <class T>
Ref<T> AddItem(Ref<T> base, Ref<RectTransform> container, const ItemPlace& place, RoadSide side, float distance) {
  const Ref<T> item = base->object->Copy(container->object)->template Get<T>();
  const Vector2 anchor(IsPortrait() ? .5f : 0, 1);
  item->object->SetActive(true);
  item->rect.SetAnchorMin(anchor);
  item->rect.SetAnchorMax(anchor);
  item->rect.SetPivot({.5f, .5f});
  item->rect.SetAnchoredPosition(PositionOf(place, side, distance));
  return item;
}

}  // namespace

void RacesChaptersModule::Build() {
  constexpr float landscapeHeight = 842, landscapeY = 401;  // height and position of the road's container, in units
  RemoveItems();
  const float roadLength = BuildRoad();
  if (IsPortrait()) container->SetHeight(roadLength);
  else {
    container->SetSize({roadLength, landscapeHeight});
    container->SetAnchoredPosition({container->AnchoredPosition().x, landscapeY});
  }
  for (auto& level : levels) level->object->SetAsLastSibling();  // chapters are drawn above races, races above prizes
  for (auto& chapter : chapters) chapter->object->SetAsLastSibling();
  StopRoutines();
  StartRoutine(PlayOpening());  // in RacesChaptersModuleAnimations.cpp
}

float RacesChaptersModule::BuildRoad() {
  const RoadLayout& layout = CurrentLayout();
  const Row<DSpecialEvent> ladder = series->SpecialEvent();
  float distance = layout.start;
  RoadSide side = RoadSide::RightOrAbove;
  for (int i = 0; i < int(ladder->rounds.size()); ++i) {
    const Row<DLadderRound> round = ladder->rounds[size_t(i)];
    const Chapter chapter = AddChapter(round, i, side, distance);
    if (ladder->IsRoundUnlocked(round)) distance = AddLevelsAndReward(chapter, i, side, distance + layout.unlockedChapter);
    else distance += layout.lockedChapter;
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
  distance += layout.afterRaces;

  const bool isRewardClaimed = round->AreAllRacesComplete() && !series->IsCaseClaimable(round);
  if (isRewardClaimed) {
    chapter->HideReward();
    return distance + layout.claimedReward;
  }
  AddReward(round, chapterIndex, SideOfRace(chapterSide, round->races.size()), distance);
  return distance + layout.reward;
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
  const Chapter item = AddItem(baseChapterItem, container, chapterPlace, side, distance);
  item->OnTimerExpired = To<&RacesChaptersModule::OnChapterTimerExpired>(this);
  item->Initialize(round, index, side);
  chapters.push_back(item);
  return item;
}

void RacesChaptersModule::AddLevel(Row<DRace> race, Row<DLadderRound> round, RoadSide side, float distance) {
  const Level item = AddItem(baseLevelItem, container, levelPlace, side, distance);
  item->OnItemClick = To<&RacesChaptersModule::OnLevelClick>(this);
  item->Initialize(race, round, side);
  levels.push_back(item);
}

void RacesChaptersModule::AddReward(Row<DLadderRound> round, int index, RoadSide side, float distance) {
  const bool isClaimable = series->IsCaseClaimable(round);
  const Reward item = AddItem(baseRewardItem, container, isClaimable ? claimableRewardPlace : rewardPlace, side, distance);
  item->OnItemClick = To<&RacesChaptersModule::OnRewardClick>(this);
  item->Initialize(round, index, isClaimable, side);
  rewards.push_back(item);
  if (isClaimable) claimableCase = item;
}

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

// ---- clicks

// Shows the text above the pressed item, but low enough to be read before it floats out of the scroll view.
void RacesChaptersModule::ShowFloatingText(const std::string& id, const std::string& text, Vector2 position) const {
  constexpr float floatingHeight = FloatingText::DISTANCE + 40;  // units, including half of the text's height
  constexpr float offsetAboveItem = 50;                          // pixels
  const engine::RectTransform& scrollArea = scrollRect->rect;
  const float maxY = scrollArea.ToScreen()(scrollArea.Rect().max - Vector2(0, floatingHeight)).y;
  AnimationHelper::AnimateFloatingText(
      id, text, {position.x, std::min(position.y + offsetAboveItem, maxY)}, &RectOf(*scrollRect->object->Parent()));
}

void RacesChaptersModule::OnLevelClick(Level item) {
  Data_Audio::sounds().UIGameSetupRaceClick()->Play();
  const Vector2 textPosition(float(Screen::Width()) / 2, item->rect.Position().y);
  if (item->IsLocked()) return ShowFloatingText("race" + item->Race()->id, UICopy::FloatingText_RaceLocked()->copy(), textPosition);
  item->Race()->SetAsCurrentRace();
  series->GameMode()->ShowCarSelectAndStartRace(item->Race());
}

void RacesChaptersModule::OnRewardClick(Reward item) {
  if (item->IsClaimable()) return series->ClaimCase();
  const std::string chapter = StringHelpers::TwoDigits(item->Index() + 1);
  ShowFloatingText(item->Round()->id, UICopy::FloatingText_Races_Reward()->Vars(chapter), Vector2(item->rect.Position()));
}

void RacesChaptersModule::OnChapterTimerExpired(Chapter) {
  if (series->IsInProgress()) Refresh();
}
