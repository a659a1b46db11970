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
#include "toolkit/lists/LoopScroller.h"
#include "toolkit/widgets/FloatingText.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/RacesItems.h"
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

void RacesChaptersModule::OnOpen() {
  UIModule::OnOpen();
  UI::Header::SetInfoPanelVisible(true);
  UserProgressData& progress = Progress();
  const bool isBackFromWin = progress.previousGameMode && progress.previousGameMode->GameMode() == eGameMode::SpecialEvent &&
      progress.previousRace && progress.didWinRaceSinceMenu;
  lastLevelUnlocked = isBackFromWin && series->GetTotalProgress() > 0;
  progress.didWinRaceSinceMenu = false;
  progress.currentGameMode = series->GameMode();
  const Row<DCar> car = Data_Cars::car().Item(series->SpecialEvent()->eventCar).Get();
  carLabel->SetText(car ? car->NameSplit() : "");
  if (!eventImage->GetTexture())
    eventImage->SetTexture(Assets::LoadTexture(ResourceDirectory::uiLiveEvents, "HeroEscort_LadderTop"));
  Build();
  Track({"Chapter", std::to_string(series->CurrentRoundIndex() + 1)});
}

void RacesChaptersModule::OnClose() {
  UI::Header::SetInfoPanelVisible(true, {.showOnlyCashAndGold = !IsPortrait()});
  UIModule::OnClose();
  StopRoutines();
  UIScreenManager::LockUIInput(false);
  RemoveItems();
  Track({"SpecialEvent", series->ID(), "Close"});
}

void RacesChaptersModule::Refresh(bool isSkipped) {
  lastLevelUnlocked = isSkipped;
  skippedRace = isSkipped;
  Build();
}

void RacesChaptersModule::OnOrientationChanged(bool) {
  if (!IsOpen()) return;
  Tween::KillAll(container);
  Refresh(/*skippedRace=*/false);
  UI::Header::SetInfoPanelVisible(true);
}

void RacesChaptersModule::Track(const std::vector<std::string>& labels) const {
  Data_Common::Tracking().Hero_Escort()->LogEvent({.category = {"SpecialEvent"}, .action = {"Press"}, .label = labels});
}

// ---- layout

void RacesChaptersModule::Build() {
  constexpr float landscapeHeight = 842, landscapeY = 401;  // units
  RemoveItems();
  if (IsPortrait()) container->SetHeight(BuildPortrait());
  else {
    container->SetSize({BuildLandscape(), landscapeHeight});
    container->SetAnchoredPosition({container->AnchoredPosition().x, landscapeY});
  }
  for (auto& level : levels) level->object->SetAsLastSibling();  // chapters are drawn above races, races above prizes
  for (auto& chapter : chapters) chapter->object->SetAsLastSibling();
  StopRoutines();
  StartRoutine(Open());
}

// Builds the road from its start to its end. Each item moves the offset on by the length of road that it takes up: a chapter, its
// races, and its reward.
float RacesChaptersModule::BuildPortrait() {
  float offset = -545;
  int side = 1, index = 0;
  for (Row<DLadderRound> round : series->SpecialEvent()->rounds) {
    const Chapter chapter = AddChapter(round, index, side, offset);
    side = -side;
    offset -= 298;
    if (!series->SpecialEvent()->IsRoundUnlocked(round)) {
      offset -= 44;
      ++index;
      continue;
    }
    int levelSide = side;
    offset = AddLevels(round, levelSide, offset) - 195;
    const bool isCompleted = round->AreAllRacesComplete();
    if (!isCompleted || IsClaimable(round)) {
      AddReward(round, index, /*side=*/1, offset, isCompleted);
      offset -= 385;
    } else chapter->HideReward();
    ++index;
  }
  return -offset;
}

float RacesChaptersModule::BuildLandscape() {
  constexpr float start = -412;
  float offset = start;
  int side = 1, index = 0;
  for (Row<DLadderRound> round : series->SpecialEvent()->rounds) {
    const Chapter chapter = AddChapter(round, index, side, offset);
    side = -side;
    const bool isUnlocked = series->SpecialEvent()->IsRoundUnlocked(round);
    if (offset == start) offset -= 750;
    else offset -= isUnlocked ? 197 : 393;
    if (!isUnlocked) {
      offset -= 44;
      ++index;
      continue;
    }
    int levelSide = side;
    offset = AddLevels(round, levelSide, offset);
    const bool isCompleted = round->AreAllRacesComplete();
    if (!isCompleted || IsClaimable(round)) {
      AddReward(round, index, levelSide, offset, isCompleted);
      offset -= 625;
    } else {
      chapter->HideReward();
      offset -= 360;
    }
    ++index;
  }
  return -offset;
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

template <class T>
static Ref<T> AddItem(Ref<T> base, Ref<RectTransform> container, Vector2 portraitPosition, Vector2 landscapePosition) {
  const Ref<T> item = base->object->Copy(container->object)->template Get<T>();
  item->object->SetActive(true);
  const float x = IsPortrait() ? .5f : 0;
  item->rect.SetAnchorMin({x, 1});
  item->rect.SetAnchorMax({x, 1});
  item->rect.SetPivot({.5f, .5f});
  item->rect.SetAnchoredPosition(IsPortrait() ? portraitPosition : landscapePosition);
  return item;
}

RacesChaptersModule::Chapter RacesChaptersModule::AddChapter(Row<DLadderRound> round, int index, int side, float offset) {
  Vector2 landscapePosition(965, -489);
  if (index > 0) landscapePosition = {-offset, side < 0 ? -527 : -502};
  const Chapter item = AddItem(baseChapterItem, container, {98.f * float(side), offset}, landscapePosition);
  item->OnTimerExpired = To<&RacesChaptersModule::OnChapterTimerExpired>(this);
  item->Initialize(round, index, side);
  chapters.push_back(item);
  return item;
}

float RacesChaptersModule::AddLevels(Row<DLadderRound> round, int& side, float offset) {
  for (Row<DRace> race : round->races) {
    const Level item = AddItem(baseLevelItem, container, {274.f * float(side), offset}, {-offset, side > 0 ? -179 : -599});
    item->OnItemClick = To<&RacesChaptersModule::OnLevelClick>(this);
    item->Initialize(race, round, side);
    levels.push_back(item);
    side = -side;
    offset -= LEVEL_ITEM_GAP;
  }
  return offset;
}

void RacesChaptersModule::AddReward(Row<DLadderRound> round, int index, int side, float offset, bool isClaimable) {
  const float upperY = isClaimable ? -90 : -190, lowerY = isClaimable ? -710 : -647;
  const Reward item = AddItem(baseRewardItem, container, {0, offset}, {-offset, side > 0 ? upperY : lowerY});
  item->OnItemClick = To<&RacesChaptersModule::OnRewardClick>(this);
  item->Initialize(round, index, isClaimable, side);
  rewards.push_back(item);
  if (isClaimable) claimableCase = item;
}

void RacesChaptersModule::SnapToRect(engine::RectTransform& item, float duration) {
  const Vector2 viewSize = scrollRect->rect.Size(), itemPosition = item.AnchoredPosition();
  const Vector2 current = container->AnchoredPosition();
  const Vector2 target = IsPortrait() ? Vector2(current.x, std::abs(itemPosition.y) - viewSize.y / 2)
                                      : Vector2(-(std::abs(itemPosition.x) - viewSize.x / 2), current.y);
  scrollRect->StopMovement();
  if (duration > 0) Tween::AnchorMove(container, target, duration)->SetEase(Ease::InOutQuart);
  else container->SetAnchoredPosition(target);
}

// Parallax: the pictures move a little slower than the road.
void RacesChaptersModule::EachFrame() {
  UIModule::EachFrame();
  if (!IsPortrait() || !IsOpen()) return;
  const float halfHeight = scrollRect->rect.Size().y / 2;
  for (auto& level : levels)
    level->ShiftContainer((halfHeight - (-level->rect.AnchoredPosition().y - container->AnchoredPosition().y)) / halfHeight);
}

// ---- clicks

// Shows the text above the pressed item, but low enough to be read before it floats out of the scroll view.
void RacesChaptersModule::ShowFloatingText(const std::string& id, const std::string& text, Vector2 position) const {
  constexpr float floatingHeight = FloatingText::DISTANCE + 40;  // units, including half of the text's height
  const engine::RectTransform& scrollArea = scrollRect->rect;
  const float maxY = scrollArea.ToScreen()(scrollArea.Rect().max - Vector2(0, floatingHeight)).y;
  AnimationHelper::AnimateFloatingText(
      id, text, {position.x, std::min(position.y + 50, maxY)}, &RectOf(*scrollRect->object->Parent()));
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
  if (series->IsInProgress()) Refresh(/*skippedRace=*/false);
}
