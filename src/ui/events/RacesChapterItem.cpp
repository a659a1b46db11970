#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/framework/UIExtension.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/RacesChaptersModule.h"
#include "ui/events/RacesItems.h"
#include "ui/events/RacesPopup.h"
#include "ui/missions/SkipPopup.h"

using namespace engine;
using UI::Popups::SkipPopup;
using UIExtension::SetX, UIExtension::SetY;

// Distance between two races, the same as that of the levels, so that the line and its tabs stay beside them.
constexpr float raceGap = RacesChaptersModule::LEVEL_ITEM_GAP;

static void SetAnchors(RectTransform& rect, Vector2 anchorMin, Vector2 anchorMax, Vector2 pivot) {
  rect.SetAnchorMin(anchorMin);
  rect.SetAnchorMax(anchorMax);
  rect.SetPivot(pivot);
}

// ---- a race's tab

REGISTER(RacesLevelTab);

void RacesLevelTab::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(numberContainer);
  FIELD(numberMaskContainer);
  FIELD(piContainer);
  FIELD(numberOverlay);
  FIELD(numberLabel);
  FIELD(numberMaskLabel);
  FIELD(piLabel);
  FIELD(skipButton);
}
void RacesLevelTab::AtCreation() { skipButton->onClick.Add<&RacesLevelTab::OnSkipClick>(this); }

void RacesLevelTab::Initialize(Row<DRace> to, Row<DLadderRound> round, int side) {
  race = to;
  const bool isOpen = round->IsRaceUnlocked(race), isCompleted = round->IsRaceCompleted(race);
  for (auto& label : {numberLabel, numberMaskLabel}) label->SetText(StringHelpers::TwoDigits(round->ladder->GetRaceNumber(race)));
  numberMaskContainer->object->SetActive(false);
  skipButton->object->SetActive(isOpen && !isCompleted && race->ShowSkipButton());
  piContainer->object->SetActive(isOpen && race->HasPIRequirement());
  piLabel->SetText(std::to_string(race->requiredPI));
  if (isOpen) ShowOpen();
  else ShowLocked();
  if (!IsPortrait()) return;
  constexpr float numberX = -90.5f, piX = 60, skipButtonX = -106;  // units; on the right side of the road
  SetX(numberContainer, numberX * float(side));
  SetX(piContainer, piX * float(side));
  SetX(&skipButton->rect, skipButtonX * float(side));
}

void RacesLevelTab::ShowOpen() {
  numberOverlay->SetColor(UIColors::News_Blue);
  numberLabel->SetColor(UIColors::Font_White);
}
void RacesLevelTab::ShowLocked() {
  numberOverlay->SetColor(UIColors::Font_Black);
  numberLabel->SetColor(UIColors::Stock);
}

void RacesLevelTab::StartAnimateTab() {
  ShowLocked();
  numberMaskContainer->object->SetActive(true);
  numberMaskContainer->SetWidth(0);
}
void RacesLevelTab::AnimateTab(float delay) {
  constexpr float numberWidth = 120, wipeDuration = .2f;  // units; s
  Tween::Size(numberMaskContainer, {numberWidth, numberMaskContainer->Size().y}, wipeDuration)
      ->SetDelay(delay)
      ->SetEase(Ease::InQuad)
      ->OnComplete(To(this, [this] {
        ShowOpen();
        numberMaskContainer->object->SetActive(false);
      }));
}

void RacesLevelTab::OnSkipClick() { SkipPopup::ShowSkipPopup(race, To<&RacesLevelTab::OnSkipReturned>(this)); }
void RacesLevelTab::OnSkipReturned(Ref<UIPopupBase> popup) {
  const auto skipPopup = popup.As<SkipPopup>();
  const auto racesPopup = UIPopupManager::Instance()->GetPopupInstance<UI::Popups::RacesPopup>(UIPopupType::Races);
  if (skipPopup && skipPopup->DidSkipRace && racesPopup) racesPopup->OnRaceSkipped();
}

// ---- a chapter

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

void RacesChapterItem::Initialize(Row<DLadderRound> newRound, int newIndex, int newSide) {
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
  SetLineCompletion(round->GetNumberCompletedRaces());
  ShowState();
  CreateTabs();
}

void RacesChapterItem::UpdateAnchors() {
  const bool isPortrait = IsPortrait();
  SetAnchors(rect, {isPortrait ? .5f : 0, 1}, {isPortrait ? .5f : 0, 1}, {.5f, .5f});
  const Vector2 endAnchor = isPortrait ? Vector2(.5f, 0) : Vector2(1, .5f);
  SetAnchors(*rewardTab, endAnchor, endAnchor, {.5f, .5f});
  if (isPortrait) SetAnchors(*lineCompletion, {0, 1}, {1, 1}, {.5f, 1});
  else SetAnchors(*lineCompletion, {0, 0}, {0, 1}, {0, .5f});
  lineCompletion->SetAnchoredPosition({0, 0});
  lockIcon->SetLocalScale(isPortrait ? 1.f : .75f);
}

void RacesChapterItem::ArrangeInPortrait() {
  constexpr float lineX = 98, rewardTabX = 203.5f;  // units from the middle
  const bool isRight = side > 0;
  SetX(sidePanel, isRight ? 0 : chapterPanel->Size().x);
  SetX(chapterPanel, isRight ? sidePanel->Size().x : 0);
  border->SetLocalScale({isRight ? -1.f : 1.f, 1, 1});
  SetX(line, isRight ? -lineX : lineX);
  const bool isRewardRight = isRight == (round->races.size() % 2 == 1);  // where the tab of a further race would be
  SetX(rewardTab, isRewardRight ? rewardTabX : -rewardTabX);
  rewardTabFill->SetPivot({isRewardRight ? 0 : 1, .5f});
}

// An open chapter stands on the line or hangs below it. A locked one has its picture below or above it, and no line.
void RacesChapterItem::ArrangeInLandscape() {
  constexpr float openChapterY = -489, standingPanelY = 273, hangingPanelY = -80, lineY = 100, rewardTabY = 42;  // units
  const bool isAbove = side > 0;
  const Vector2 size = chapterPanel->Size();
  for (auto& part : {chapterPanel, sidePanel}) SetAnchors(*part, Vector2(.5f), Vector2(.5f), Vector2(.5f));
  chapterPanel->SetSize(size);  // the new anchors have changed it
  sidePanel->SetSize({size.x, size.y / 2});
  line->SetAnchoredPosition({(rect.Size().x - size.x) / 2, lineY});
  SetY(rewardTab, isAbove ? -rewardTabY : rewardTabY);
  const float upperY = size.y * .75f;  // of the upper panel, if the lower one is at 0
  sidePanel->SetAnchoredPosition({0, isAbove ? 0 : upperY});
  if (isLocked) {
    chapterPanel->SetAnchoredPosition({0, isAbove ? upperY : 0});
    rect.SetLocalScale(.95f);
  } else {
    chapterPanel->SetAnchoredPosition({0, isAbove ? standingPanelY : hangingPanelY});
    SetY(&rect, openChapterY);
  }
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

// The tabs stand beside the line, alternately on both sides.
void RacesChapterItem::CreateTabs() {
  constexpr float portraitStart = 280, portraitX = 156, upperY = -72, lowerY = 43;  // units
  if (isLocked) return;
  const bool isPortrait = IsPortrait();
  float distance = isPortrait ? portraitStart : 0;  // along the line
  int tabSide = isPortrait ? -side : side;
  for (Row<DRace> race : round->races) {
    const Ref<RacesLevelTab> tab = baseTab->object->Copy(container->object)->Get<RacesLevelTab>();
    tab->object->SetActive(true);
    if (isPortrait) tab->rect.SetAnchoredPosition({portraitX * float(tabSide), -distance});
    else tab->rect.SetAnchoredPosition({distance, tabSide > 0 ? upperY : lowerY});
    tab->Initialize(race, round, tabSide);
    tabs.push_back(tab);
    tabSide = -tabSide;
    distance += raceGap;
  }
}
Ref<RacesLevelTab> RacesChapterItem::GetTab(Row<DRace> race) const {
  for (auto& tab : tabs)
    if (tab->Race() == race) return tab;
  return nullptr;
}

// ---- the line that connects the races

// Apart from the gaps between the races, the line has a part of fixed length before and behind them.
void RacesChapterItem::UpdateLineLength() {
  constexpr float portraitEnds = 323, landscapeEnds = 321, landscapeThickness = 30;  // units
  const int races = int(round->races.size());
  const bool endsAtLastRace = !rewardTab->object->IsSwitchedOn();
  if (IsPortrait()) line->SetHeight(float(endsAtLastRace ? races - 1 : races) * raceGap + portraitEnds);
  else line->SetSize({float(races) * raceGap + landscapeEnds, landscapeThickness});
}

float RacesChapterItem::FilledLength(int level) const {
  // Length beyond the race, in units. In landscape the line continues there, even without the reward.
  constexpr float portraitEnd = 324, landscapeEnd = 427.5f, landscapeEndWithoutReward = 772.5f;
  if (IsPortrait()) return std::max(0.f, float(level) * raceGap + portraitEnd);
  const float end = rewardTab->object->IsSwitchedOn() ? landscapeEnd : landscapeEndWithoutReward;
  return std::clamp(float(level) * raceGap + end, 0.f, line->Size().x);
}

void RacesChapterItem::SetLineCompletion(int level, float duration) {
  const bool isUnclaimed = series && series->ClaimableCase() && series->ClaimableCaseRound() == round;
  if (duration <= 0 && isUnclaimed) --level;  // the last section is filled when the case is revealed
  const int axis = IsPortrait() ? 1 : 0;
  Tween::KillAll(lineCompletion);
  if (duration <= 0) return lineCompletion->SetSize(axis, FilledLength(level));
  Tween::Value<float>(
      lineCompletion, [line = lineCompletion, axis] { return line->Size()[axis]; },
      [line = lineCompletion, axis](float to) { line->SetSize(axis, to); }, FilledLength(level), duration)
      ->SetEase(Ease::InOutQuart);
}

void RacesChapterItem::HideReward() {
  rewardTab->object->SetActive(false);
  UpdateLineLength();
  SetLineCompletion(round->GetNumberCompletedRaces() - 1);
}

void RacesChapterItem::StartAnimateUnlock(Row<DRace> unlockedRace) {
  SetLineCompletion(round->GetNumberCompletedRaces() - 1);
  if (const auto tab = GetTab(unlockedRace)) tab->StartAnimateTab();
}
void RacesChapterItem::AnimateUnlock(Row<DRace> unlockedRace, float duration) {
  SetLineCompletion(round->GetNumberCompletedRaces(), duration);
  if (const auto tab = GetTab(unlockedRace)) tab->AnimateTab(duration);
}

void RacesChapterItem::StartAnimateSnapToCase() {
  SetLineCompletion(round->GetNumberCompletedRaces());
  rewardTabFill->object->SetActive(true);
  rewardTabFill->SetLocalScale({0, 1, 1});
}
void RacesChapterItem::AnimateSnapToCase(Ref<RacesRewardItem> reward, float duration) {
  SetLineCompletion(round->GetNumberCompletedRaces(), duration);
  constexpr float growDuration = .3f, overlap = .2f;  // s; begins shortly before the line has arrived
  Tween::Scale(rewardTabFill, Vector3(1), growDuration)
      ->SetDelay(duration - overlap)
      ->SetEase(Ease::InQuad)
      ->OnComplete(To(this, [reward] {
        if (reward) reward->AnimateClaim();
      }));
}
