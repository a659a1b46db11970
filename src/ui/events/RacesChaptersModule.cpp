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
    eventImage->SetTexture(Assets::LoadTexture(ResourceDirectory::uiLiveEvents, "HeroEscort_LadderTop"));
  Build();
  Track({"Chapter", std::to_string(series->CurrentRoundIndex() + 1)});
}

void RacesChaptersModule::OnClose() {
  UI::Header::SetInfoPanelVisible(true, {.showOnlyCashAndGold = !IsPortrait()});  // as the Events tab shows it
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
  float afterRaces;
  float reward;
  float claimedReward;  // gap that remains of it
};
constexpr RoadLayout portraitRoad{
    .start = 545, .unlockedChapter = 298, .lockedChapter = 342, .afterRaces = 195, .reward = 385, .claimedReward = 0};
constexpr RoadLayout landscapeRoad{
    .start = 965, .unlockedChapter = 197, .lockedChapter = 437, .afterRaces = 0, .reward = 625, .claimedReward = 360};
const RoadLayout& CurrentLayout() { return IsPortrait() ? portraitRoad : landscapeRoad; }

// Position of an item across the road, in units: in portrait from its middle, in landscape from its upper edge.
struct Across {
  float portraitX;
  float landscapeY;
};

// Positions of the items across the road. Portrait: to the left or right of its middle. Landscape: for items above and below it.
struct ItemPlace {
  float portraitX;
  float upperY;
  float lowerY;
};
constexpr ItemPlace chapterPlace{.portraitX = 98, .upperY = -502, .lowerY = -527};
constexpr ItemPlace levelPlace{.portraitX = 274, .upperY = -179, .lowerY = -599};
constexpr ItemPlace rewardPlace{.portraitX = 0, .upperY = -190, .lowerY = -647};
constexpr ItemPlace claimableRewardPlace{.portraitX = 0, .upperY = -90, .lowerY = -710};  // has a button and needs more room

Across PlaceOn(RoadSide side, const ItemPlace& place) {
  return {.portraitX = Towards(side, place.portraitX), .landscapeY = side == RoadSide::RightOrAbove ? place.upperY : place.lowerY};
}

template <class T> Ref<T> AddItem(Ref<T> base, Ref<RectTransform> container, float distance, Across across) {
  const Ref<T> item = base->object->Copy(container->object)->template Get<T>();
  const bool isPortrait = IsPortrait();
  const Vector2 anchor(isPortrait ? .5f : 0, 1);
  item->object->SetActive(true);
  item->rect.SetAnchorMin(anchor);
  item->rect.SetAnchorMax(anchor);
  item->rect.SetPivot({.5f, .5f});
  item->rect.SetAnchoredPosition(isPortrait ? Vector2(across.portraitX, -distance) : Vector2(distance, across.landscapeY));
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
  const Chapter item = AddItem(baseChapterItem, container, distance, PlaceOn(side, chapterPlace));
  item->OnTimerExpired = To<&RacesChaptersModule::OnChapterTimerExpired>(this);
  item->Initialize(round, index, side);
  chapters.push_back(item);
  return item;
}

void RacesChaptersModule::AddLevel(Row<DRace> race, Row<DLadderRound> round, RoadSide side, float distance) {
  const Level item = AddItem(baseLevelItem, container, distance, PlaceOn(side, levelPlace));
  item->OnItemClick = To<&RacesChaptersModule::OnLevelClick>(this);
  item->Initialize(race, round, side);
  levels.push_back(item);
}

void RacesChaptersModule::AddReward(Row<DLadderRound> round, int index, RoadSide side, float distance) {
  const bool isClaimable = series->IsCaseClaimable(round);
  const Across across = PlaceOn(side, isClaimable ? claimableRewardPlace : rewardPlace);
  const Reward item = AddItem(baseRewardItem, container, distance, across);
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
