#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/RacesChaptersModule.h"
#include "ui/events/RacesItems.h"
#include "ui/events/RacesPopup.h"
#include "ui/missions/SkipPopup.h"

using namespace engine;
using UI::Popups::SkipPopup;

// Distance between two races, the same as that of the levels, so that the line and its tabs stay beside them.
constexpr float raceGap = RacesChaptersModule::LEVEL_ITEM_GAP;

static void SetX(Ref<RectTransform> rect, float x) { rect->SetAnchoredPosition({x, rect->AnchoredPosition().y}); }
static void SetY(Ref<RectTransform> rect, float y) { rect->SetAnchoredPosition({rect->AnchoredPosition().x, y}); }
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
  UpdateColors(isOpen);
  if (!IsPortrait()) return;
  SetX(numberContainer, -90.5f * float(side));
  SetX(piContainer, 60.f * float(side));
  SetX(&skipButton->rect, -106.f * float(side));
}

void RacesLevelTab::UpdateColors(bool isOpen) {
  numberOverlay->SetColor(isOpen ? UIColors::News_Blue : UIColors::Font_Black);
  numberLabel->SetColor(isOpen ? UIColors::Font_White : UIColors::Stock);
}

void RacesLevelTab::StartAnimateTab() {
  UpdateColors(/*isOpen=*/false);
  numberMaskContainer->object->SetActive(true);
  numberMaskContainer->SetWidth(0);
}
void RacesLevelTab::AnimateTab(float delay) {
  Tween::Size(numberMaskContainer, {120, numberMaskContainer->Size().y}, .2f)
      ->SetDelay(delay)
      ->SetEase(Ease::InQuad)
      ->OnComplete(To(this, [this] {
        UpdateColors(/*isOpen=*/true);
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
  ArrangePanels();
  line->object->SetActive(!isLocked);
  SetLineLength(/*hasReward=*/true);
  SetLineCompletion(round->GetNumberCompletedRaces(), /*duration=*/0);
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

void RacesChapterItem::ArrangePanels() {
  if (IsPortrait()) {
    SetX(sidePanel, side > 0 ? 0 : chapterPanel->Size().x);
    SetX(chapterPanel, side > 0 ? sidePanel->Size().x : 0);
    border->SetLocalScale({float(-side), 1, 1});
    SetX(line, -98.f * float(side));
    const bool isRight = (side > 0) == (round->races.size() % 2 == 1);  // where the tab of a further race would be
    SetX(rewardTab, isRight ? 203.5f : -203.5f);
    rewardTabFill->SetPivot({isRight ? 0 : 1, .5f});
    return;
  }
  // Landscape: an open chapter stands on the line or hangs below it. A locked one has its picture below or above it, and no line.
  const Vector2 size = chapterPanel->Size();
  const float upperY = size.y * .75f;
  for (auto& part : {chapterPanel, sidePanel}) SetAnchors(*part, Vector2(.5f), Vector2(.5f), Vector2(.5f));
  chapterPanel->SetSize(size);
  sidePanel->SetSize({size.x, size.y / 2});
  if (isLocked) chapterPanel->SetAnchoredPosition({0, side > 0 ? upperY : 0});
  else chapterPanel->SetAnchoredPosition({0, side > 0 ? 273 : -80});
  sidePanel->SetAnchoredPosition({0, side > 0 ? 0 : upperY});
  line->SetAnchoredPosition({(rect.Size().x - size.x) / 2, 100});
  SetY(rewardTab, side < 0 ? 42 : -42);
  if (!isLocked) SetY(&rect, -489);
  else rect.SetLocalScale(.95f);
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

void RacesChapterItem::CreateTabs() {
  if (isLocked) return;
  const bool isPortrait = IsPortrait();
  float offset = isPortrait ? -280 : 0;
  int tabSide = isPortrait ? -side : side;
  for (Row<DRace> race : round->races) {
    tabs.push_back(baseTab->object->Copy(container->object)->Get<RacesLevelTab>());
    tabs.back()->object->SetActive(true);
    const float landscapeY = tabSide > 0 ? -72 : 43;
    tabs.back()->rect.SetAnchoredPosition(isPortrait ? Vector2(156.f * float(tabSide), offset) : Vector2(-offset, landscapeY));
    tabs.back()->Initialize(race, round, tabSide);
    tabSide = -tabSide;
    offset -= raceGap;
  }
}
Ref<RacesLevelTab> RacesChapterItem::GetTab(Row<DRace> race) const {
  for (auto& tab : tabs)
    if (tab->Race() == race) return tab;
  return nullptr;
}

// ---- the line that connects the races

// Apart from the gaps between the races, the line has a part of fixed length before and behind them.
void RacesChapterItem::SetLineLength(bool hasReward) {
  const float races = float(round->races.size()), gapsInPortrait = hasReward ? races : races - 1;
  if (IsPortrait()) line->SetHeight(gapsInPortrait * raceGap + 323);
  else line->SetSize({races * raceGap + 321, 30});
}

void RacesChapterItem::SetLineCompletion(int level, float duration) {
  const bool isUnclaimed = series && series->ClaimableCase() && series->ClaimableCaseRound() == round;
  if (duration <= 0 && isUnclaimed) --level;  // the last section is filled when the case is revealed
  // Length beyond the last race. In landscape the line continues there, even without the prize.
  float endLength = 324;
  if (!IsPortrait()) endLength = rewardTab->object->IsSwitchedOn() ? 427.5f : 772.5f;
  const float length = std::max(0.f, float(level) * raceGap + endLength);
  const int axis = IsPortrait() ? 1 : 0;
  const float targetLength = IsPortrait() ? length : std::min(length, line->Size().x);
  Tween::KillAll(lineCompletion);
  if (duration <= 0) return lineCompletion->SetSize(axis, targetLength);
  Tween::Value<float>(
      lineCompletion, [line = lineCompletion, axis] { return line->Size()[axis]; },
      [line = lineCompletion, axis](float to) { line->SetSize(axis, to); }, targetLength, duration)
      ->SetEase(Ease::InOutQuart);
}

void RacesChapterItem::HideReward() {
  rewardTab->object->SetActive(false);
  SetLineLength(/*hasReward=*/false);
  SetLineCompletion(round->GetNumberCompletedRaces() - 1, /*duration=*/0);
}

void RacesChapterItem::StartAnimateUnlock(Row<DRace> unlockedRace) {
  SetLineCompletion(round->GetNumberCompletedRaces() - 1, /*duration=*/0);
  if (const auto tab = GetTab(unlockedRace)) tab->StartAnimateTab();
}
void RacesChapterItem::AnimateUnlock(Row<DRace> unlockedRace, float duration) {
  SetLineCompletion(round->GetNumberCompletedRaces(), duration);
  if (const auto tab = GetTab(unlockedRace)) tab->AnimateTab(duration);
}

void RacesChapterItem::StartAnimateSnapToCase() {
  SetLineCompletion(round->GetNumberCompletedRaces(), /*duration=*/0);
  rewardTabFill->object->SetActive(true);
  rewardTabFill->SetLocalScale({0, 1, 1});
}
void RacesChapterItem::AnimateSnapToCase(Ref<RacesRewardItem> reward, float duration) {
  SetLineCompletion(round->GetNumberCompletedRaces(), duration);
  Tween::Scale(rewardTabFill, Vector3(1), .3f)->SetDelay(duration - .2f)->SetEase(Ease::InQuad)->OnComplete(To(this, [reward] {
    if (reward) reward->AnimateClaim();
  }));
}
