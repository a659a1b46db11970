#include "ui/events/RacesChapterItem.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIExtension.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/RacesChaptersModule.h"
#include "ui/events/RacesLevelItem.h"
#include "ui/events/RacesLevelTab.h"
#include "ui/events/RacesRewardItem.h"

using namespace engine;

REGISTER(RacesChapterItem);

void RacesChapterItem::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(chapterPanel);
  FIELD(sidePanel);
  FIELD(line);
  FIELD(lineCompletion);
  FIELD(rewardTab);
  FIELD(rewardTabFill);
  FIELD(lockIcon);
  FIELD(border);
  FIELD(container);
  FIELD(chapterBackground);
  FIELD(chapterLockedBackground);
  FIELD(timer);
  FIELD(chapterLabel);
  FIELD(timerLabel);
  FIELD(sideBackground);
  FIELD(baseTab);
}
void RacesChapterItem::AtDestruction() {
  CountdownTimersManager::RemoveTimer(countdown);
  if (isLocked) Assets::UnloadResourcesTexture(sideBackground);
}

void RacesChapterItem::Initialize(Row<DLadderRound> newRound, int newIndex, RoadSide newSide) {
  round = newRound;
  index = newIndex;
  side = newSide;
  series = Progress().GetSpecialEventInfo(round->ladder);
  isLocked = !round->ladder->IsRoundUnlocked(round);
  chapterLabel->SetText(StringHelpers::TwoDigits(index + 1));
  baseTab->object->SetActive(false);
  rewardTabFill->object->SetActive(false);

  UpdateAnchors();
  if (IsPortrait()) ArrangeInPortrait();
  else ArrangeInLandscape();

  line->object->SetActive(!isLocked);
  UpdateLineLength();
  // If a case waits, the line ends at the last race for now: an animation fills the rest.
  const bool hasUnclaimedCase = series && series->IsCaseClaimable(round);
  SetLineCompletion(hasUnclaimedCase ? LineEnd::LastCompletedRace : LineEnd::NextStop);
  ShowState();
  if (!isLocked) CreateTabs();
}

// ---- layout; positions are in units, most of them chosen by eye

static void SetAnchors(RectTransform& rect, Vector2 anchorMin, Vector2 anchorMax, Vector2 pivot) {
  rect.SetAnchorMin(anchorMin);
  rect.SetAnchorMax(anchorMax);
  rect.SetPivot(pivot);
}

void RacesChapterItem::UpdateAnchors() {
  const bool isPortrait = IsPortrait();
  const Vector2 startOfRoad(isPortrait ? .5f : 0, 1);
  const Vector2 endOfLine = isPortrait ? Vector2(.5f, 0) : Vector2(1, .5f);
  SetAnchors(rect, startOfRoad, startOfRoad, {.5f, .5f});
  SetAnchors(*rewardTab, endOfLine, endOfLine, {.5f, .5f});
  // The filled part grows from the start of the line.
  if (isPortrait) SetAnchors(*lineCompletion, {0, 1}, {1, 1}, {.5f, 1});
  else SetAnchors(*lineCompletion, {0, 0}, {0, 1}, {0, .5f});
  lineCompletion->SetAnchoredPosition({0, 0});
  lockIcon->SetLocalScale(isPortrait ? 1.f : .75f);
}

void RacesChapterItem::ArrangeInPortrait() {
  constexpr float lineX = 98, rewardTabX = 203.5f;  // distances from the middle in units
  const bool isRight = side == RoadSide::RightOrAbove;
  UIExtension::SetX(sidePanel, isRight ? 0 : chapterPanel->Size().x);
  UIExtension::SetX(chapterPanel, isRight ? sidePanel->Size().x : 0);
  border->SetLocalScale({isRight ? -1.f : 1.f, 1, 1});  // the border's picture is made for chapters on the left
  UIExtension::SetX(line, Towards(Opposite(side), lineX));

  const RoadSide rewardSide = SideOfRace(side, round->races.size());
  UIExtension::SetX(rewardTab, Towards(rewardSide, rewardTabX));
  rewardTabFill->SetPivot({rewardSide == RoadSide::RightOrAbove ? 0 : 1, .5f});  // grows from the line
}

constexpr float landscapeLineY = 100;

// A chapter in landscape, on either side of the road:
//    open, above        open, below        locked, above      locked, below
//   +---------+                            +---------+
//   | chapter |         ---- line ----     | chapter |        [ picture ]
//   +---------+         +---------+        +---------+        +---------+
//   ---- line ----      | chapter |        [ picture ]        | chapter |
//                       +---------+                           +---------+
void RacesChapterItem::ArrangeInLandscape() {
  constexpr float rewardTabY = 42;
  const Vector2 size = chapterPanel->Size();
  for (auto& part : {chapterPanel, sidePanel}) SetAnchors(*part, Vector2(.5f), Vector2(.5f), Vector2(.5f));
  chapterPanel->SetSize(size);  // the new anchors have changed it
  sidePanel->SetSize({size.x, size.y / 2});
  line->SetAnchoredPosition({(rect.Size().x - size.x) / 2, landscapeLineY});
  UIExtension::SetY(rewardTab, Towards(SideOfRace(side, round->races.size()), rewardTabY));
  if (isLocked) PlaceLockedChapter();
  else PlaceOpenChapter();
}

void RacesChapterItem::PlaceOpenChapter() {
  constexpr float openChapterY = -489, distanceAboveLine = 173, distanceBelowLine = 180;
  UIExtension::SetY(&rect, openChapterY);
  const float distance = side == RoadSide::RightOrAbove ? distanceAboveLine : -distanceBelowLine;
  chapterPanel->SetAnchoredPosition({0, landscapeLineY + distance});
}
void RacesChapterItem::PlaceLockedChapter() {
  // The picture is half as high as the chapter, so this is the distance between their middles.
  const float upperY = chapterPanel->Size().y / 2 + chapterPanel->Size().y / 4;
  const bool isAbove = side == RoadSide::RightOrAbove;
  chapterPanel->SetAnchoredPosition({0, isAbove ? upperY : 0});
  sidePanel->SetAnchoredPosition({0, isAbove ? 0 : upperY});
  rect.SetLocalScale(.95f);
}

void RacesChapterItem::ShowState() {
  chapterBackground->SetActive(!isLocked);
  chapterLockedBackground->SetActive(isLocked);
  sidePanel->object->SetActive(isLocked);
  if (!isLocked) return;
  ShowRacePicture(sideBackground, round->races.at(0), series);
  sideBackground->SetShader("Interface/Grey");

  const bool isWaiting = series && !series->IsRoundAvailable(round);
  timer->SetActive(isWaiting);
  if (isWaiting)
    CountdownTimersManager::SetTimer(countdown, series->GetTimeRoundIsActive(round),
        {.label = timerLabel, .onTimerExpired = To(this, [this] { OnTimerExpired(this); })});
}

// ---- the line and the tabs of the races beside it

// The line begins at the chapter and leads past a tab for each race to the tab of the reward:
//   start --- firstTabPortrait --- [1] --- tabGap --- [2] --- tabGap --- [reward]
// In portrait it leads down. In landscape it leads to the right, and goes on to the next chapter.

// The distance between two tabs is that between the cards of the races, so that they stay side by side.
constexpr float tabGap = RacesChaptersModule::LEVEL_ITEM_GAP;

// Distances from the start of the line, in units.
constexpr float firstTabPortrait = 280;                       // middle of the first race's tab
constexpr float firstTabEndPortrait = firstTabPortrait + 44;  // lower edge of the first race's tab
constexpr float firstTabEndLandscape = 427.5f;                // right edge of the number on the first race's tab

void RacesChapterItem::CreateTabs() {
  constexpr float portraitX = 156, landscapeUpperY = 43, landscapeLowerY = -72;  // units from the line
  for (size_t i = 0; i < round->races.size(); ++i) {
    const RoadSide tabSide = SideOfRace(side, i);
    const float distance = float(i) * tabGap;
    const Ref<RacesLevelTab> tab = baseTab->object->Copy(container->object)->Get<RacesLevelTab>();
    tab->object->SetActive(true);
    if (IsPortrait()) tab->rect.SetAnchoredPosition({Towards(tabSide, portraitX), -firstTabPortrait - distance});
    else tab->rect.SetAnchoredPosition({distance, tabSide == RoadSide::RightOrAbove ? landscapeUpperY : landscapeLowerY});
    tab->Initialize(round->races[i], round, tabSide);
    tabs.push_back(tab);
  }
}
Ref<RacesLevelTab> RacesChapterItem::GetTab(Row<DRace> race) const {
  for (auto& tab : tabs)
    if (tab->Race() == race) return tab;
  return nullptr;
}

// Sets the length of the line. It ends at the tab of the reward, which stands where a further race would. If the reward is hidden,
// the line ends at the last race in portrait; in landscape it keeps its length, since it continues to the next chapter.
void RacesChapterItem::UpdateLineLength() {
  constexpr float landscapeEnds = 321;      // length of the line before the first tab and behind the last one, in units
  constexpr float landscapeThickness = 30;  // units
  const int races = int(round->races.size());
  if (!IsPortrait()) return line->SetSize({float(races) * tabGap + landscapeEnds, landscapeThickness});
  const int gaps = isRewardHidden ? races - 1 : races;
  constexpr float overlap = 1;  // units by which the filled part is longer, so that no unfilled edge shows below it
  line->SetHeight(float(gaps) * tabGap + firstTabEndPortrait - overlap);
}

float RacesChapterItem::FilledLength(LineEnd end) const {
  const int completedRaces = round->GetNumberCompletedRaces();
  const int gaps = end == LineEnd::NextStop ? completedRaces : completedRaces - 1;  // -1 before the first race
  if (IsPortrait()) return std::max(0.f, float(gaps) * tabGap + firstTabEndPortrait);
  if (isRewardHidden) return line->Size().x;  // in landscape, the line continues to the next chapter
  return std::clamp(float(gaps) * tabGap + firstTabEndLandscape, 0.f, line->Size().x);
}

static int LengthAxis() { return IsPortrait() ? 1 : 0; }

void RacesChapterItem::SetLineCompletion(LineEnd end) {
  Tween::KillAll(lineCompletion);
  lineCompletion->SetLength(LengthAxis(), FilledLength(end));
}
void RacesChapterItem::AnimateLineCompletion(float duration) {
  const int axis = LengthAxis();  // stays the same, since a rotation of the device creates a new item
  const auto getLength = [line = lineCompletion, axis] { return line->Size()[axis]; };
  const auto setLength = [line = lineCompletion, axis](float to) { line->SetLength(axis, to); };
  Tween::KillAll(lineCompletion);
  Tween::Value<float>(lineCompletion, getLength, setLength, FilledLength(LineEnd::NextStop), duration)->SetEase(Ease::InOutQuart);
}

void RacesChapterItem::HideReward() {
  isRewardHidden = true;
  rewardTab->object->SetActive(false);
  UpdateLineLength();
  SetLineCompletion(LineEnd::LastCompletedRace);  // the end of the line, since all races are completed
}

// ---- animations

void RacesChapterItem::StartAnimateUnlock(Row<DRace> unlockedRace) {
  SetLineCompletion(LineEnd::LastCompletedRace);
  if (const auto tab = GetTab(unlockedRace)) tab->StartAnimateTab();
}
void RacesChapterItem::AnimateUnlock(Row<DRace> unlockedRace, float duration) {
  AnimateLineCompletion(duration);
  if (const auto tab = GetTab(unlockedRace)) tab->AnimateTab(/*delay=*/duration);
}

void RacesChapterItem::StartAnimateSnapToCase() {
  SetLineCompletion(LineEnd::LastCompletedRace);
  rewardTabFill->object->SetActive(true);
  rewardTabFill->SetLocalScale({0, 1, 1});
}
void RacesChapterItem::AnimateSnapToCase(Ref<RacesRewardItem> reward, float duration) {
  constexpr float growDuration = .3f, overlap = .2f;  // s; the tab begins to fill shortly before the line has arrived
  AnimateLineCompletion(duration);
  Tween::Scale(rewardTabFill, Vector3(1), growDuration)
      ->SetDelay(duration - overlap)
      ->SetEase(Ease::InQuad)
      ->OnComplete(To(this, [reward] {
        if (reward) reward->AnimateClaim();
      }));
}
