#include "engine/animation/Tween.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIExtension.h"
#include "ui/events/RacesChapterItem.h"
#include "ui/events/RacesChaptersModule.h"
#include "ui/events/RacesLevelTab.h"
#include "ui/events/RacesRewardItem.h"

using namespace engine;

// The line begins at the chapter and leads past a tab for each race to the tab of the reward:
//   chapter --- [1] --- tabGap --- [2] --- tabGap --- [reward]
// In portrait it leads down. In landscape it leads to the right, and goes on to the next chapter. All lengths are in units, most of
// them chosen by eye.

// The distance between two tabs is that between the cards of the races, so that they stay side by side.
constexpr float tabGap = RacesChaptersModule::LEVEL_ITEM_GAP;

// In portrait, distances from the start of the line to the middle and to the lower edge of the first race's tab.
constexpr float firstTabY = 280;
constexpr float firstTabEnd = firstTabY + 44;

// ---- layout

void RacesChapterItem::SetUpLine() {
  rewardTabFill->object->SetActive(false);
  if (IsPortrait()) PlaceLineInPortrait();
  else PlaceLineInLandscape();
  UpdateLineLength();
  CreateTabs();
}

// The template has the places for portrait, except for the sides of the road.
void RacesChapterItem::PlaceLineInPortrait() {
  constexpr float distanceFromRoad = 98;  // from the chapter to the middle of the road, where the line is
  constexpr float rewardTabX = 203.5f;
  UIExtension::SetX(line, Towards(Opposite(side), distanceFromRoad));
  const RoadSide rewardSide = SideOfRace(side, round->races.size());
  rewardTab->SetPivot({.5f, .5f});  // the middle of the tab is at the end of the line
  UIExtension::SetX(rewardTab, Towards(rewardSide, rewardTabX));
  rewardTabFill->SetPivot({rewardSide == RoadSide::RightOrAbove ? 0 : 1, .5f});  // grows from the line
}

void RacesChapterItem::PlaceLineInLandscape() {
  constexpr float lineY = 100, rewardTabY = 42;
  const float leftEdgeOfChapter = (rect.Size().x - chapterPanel->Size().x) / 2;
  line->SetAnchoredPosition({leftEdgeOfChapter, lineY});  // the line passes the chapter first
  lineCompletion->SetPlace({.anchorMin = {0, 0}, .anchorMax = {0, 1}, .pivot = {0, .5f}, .size = {0, 0}});

  const Vector2 endOfLine(1, .5f);
  rewardTab->SetAnchorMin(endOfLine);
  rewardTab->SetAnchorMax(endOfLine);
  rewardTab->SetPivot({.5f, .5f});
  UIExtension::SetY(rewardTab, Towards(SideOfRace(side, round->races.size()), rewardTabY));
}

void RacesChapterItem::CreateTabs() {
  // Distances from the line. In landscape, their container begins at the first tab.
  constexpr float portraitX = 156, landscapeUpperY = 43, landscapeLowerY = -72;
  baseTab->object->SetActive(false);
  for (size_t i = 0; i < round->races.size(); ++i) {
    const RoadSide tabSide = SideOfRace(side, i);
    const float distance = float(i) * tabGap;
    const Ref<RacesLevelTab> tab = baseTab->object->Copy(container->object)->Get<RacesLevelTab>();
    tab->object->SetActive(true);
    if (IsPortrait()) tab->rect.SetAnchoredPosition({Towards(tabSide, portraitX), -firstTabY - distance});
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

// ---- length

// The line ends at the tab of the reward, which stands where a further race would. If the reward is hidden, the line ends at the
// last race in portrait; in landscape it keeps its length, since it continues to the next chapter.
void RacesChapterItem::UpdateLineLength() {
  const int races = int(round->races.size());
  if (IsPortrait()) {
    constexpr float overlap = 1;  // the filled part is longer than the line, so that no unfilled edge is visible below it
    const int gaps = isRewardHidden ? races - 1 : races;
    line->SetHeight(float(gaps) * tabGap + firstTabEnd - overlap);
  } else {
    constexpr float lengthWithoutRaces = 321;
    line->SetWidth(float(races) * tabGap + lengthWithoutRaces);
  }
}

float RacesChapterItem::FilledLength(LineEnd end) const {
  const int completedRaces = round->GetNumberCompletedRaces();
  const int gaps = end == LineEnd::NextStop ? completedRaces : completedRaces - 1;  // -1 before the first race
  if (IsPortrait()) return std::max(0.f, float(gaps) * tabGap + firstTabEnd);
  if (isRewardHidden) return line->Size().x;  // the line continues to the next chapter
  constexpr float lengthAlongChapter = 427.5f;
  return std::clamp(float(gaps) * tabGap + lengthAlongChapter, 0.f, line->Size().x);
}

static int LengthAxis() { return IsPortrait() ? verticalAxis : horizontalAxis; }

void RacesChapterItem::SetLineCompletion(LineEnd end) {
  Tween::KillAll(lineCompletion);
  lineCompletion->SetLength(LengthAxis(), FilledLength(end));
}

void RacesChapterItem::AnimateLineCompletion(float duration) {
  const int axis = LengthAxis();  // stays the same, since a rotation of the device creates a new item
  const auto setLength = [line = lineCompletion, axis](float to) { line->SetLength(axis, to); };
  Tween::KillAll(lineCompletion);
  Tween::Value(lineCompletion, lineCompletion->Size()[axis], FilledLength(LineEnd::NextStop), duration, setLength)
      ->SetEase(Ease::InOutQuart);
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
