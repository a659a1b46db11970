/*
 * Fills a race's tab with its number, required performance index and skip button, and recolours
 * the number for an open or a locked race. Initialize comes first, since it sets the race that the
 * skip popup later receives. An unlock is then played in two calls: StartAnimateTab puts the
 * locked colours back, and AnimateTab uncovers the open ones. A skip travels from the button
 * through SkipPopup to OnSkipReturned, which passes it on to the open RacesPopup.
 */
#include "ui/events/RacesLevelTab.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/framework/UIExtension.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/RacesPopup.h"
#include "ui/missions/SkipPopup.h"

using namespace engine;
using UI::Popups::SkipPopup;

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

void RacesLevelTab::Initialize(Row<DRace> newRace, Row<DLadderRound> round, RoadSide side) {
  race = newRace;
  const std::string number = StringHelpers::TwoDigits(round->ladder->GetRaceNumber(race));
  // Both copies need the same text, or the number would change while the mask wipes over it.
  for (auto& label : {numberLabel, numberMaskLabel}) label->SetText(number);
  piLabel->SetText(std::to_string(race->requiredPI));

  const bool isOpen = round->IsRaceUnlocked(race);
  // An open race that has been completed keeps its performance index but loses the skip button.
  const bool isNextRace = isOpen && !round->IsRaceCompleted(race);
  // The masked copy is needed only during the wipe, so it stays hidden until StartAnimateTab.
  numberMaskContainer->object->SetActive(false);
  piContainer->object->SetActive(isOpen && race->HasPIRequirement());
  skipButton->object->SetActive(isNextRace && race->ShowSkipButton());
  if (isOpen) ShowOpen();
  else ShowLocked();
  if (IsPortrait()) FaceRoad(side);  // in landscape, the template's positions suit both sides
}

// Places the number on the side of the road, and the performance index on the other side.
void RacesLevelTab::FaceRoad(RoadSide side) {
  // To the right of the road, the number's x is -90.5, towards the road, and the index's is 60. On
  // the left, Towards flips the signs: 90.5 and -60.
  constexpr float numberX = -90.5f, piX = 60, skipButtonX = -106;  // units, for tabs to the right of the road
  UIExtension::SetX(numberContainer, Towards(side, numberX));
  UIExtension::SetX(piContainer, Towards(side, piX));
  UIExtension::SetX(skipButton, Towards(side, skipButtonX));
}

void RacesLevelTab::ShowOpen() {
  numberOverlay->SetColor(UIColors::News_Blue);
  numberLabel->SetColor(UIColors::Font_White);
}

void RacesLevelTab::ShowLocked() {
  numberOverlay->SetColor(UIColors::Font_Black);
  numberLabel->SetColor(UIColors::Stock);
}

// ---- animation

void RacesLevelTab::StartAnimateTab() {
  // Changes only the colours: the index and the skip button stay as Initialize left them for the
  // open race.
  ShowLocked();
  numberMaskContainer->object->SetActive(true);
  numberMaskContainer->SetWidth(0);
}

void RacesLevelTab::AnimateTab(float delay) {
  constexpr float numberWidth = 120;   // units, as in the template
  constexpr float wipeDuration = .2f;  // s
  // Only the width grows, from the 0 set in StartAnimateTab to 120; the height keeps its current
  // value.
  Tween::Size(numberMaskContainer, {numberWidth, numberMaskContainer->Size().y}, wipeDuration)
      ->SetDelay(delay)
      ->SetEase(Ease::InQuad)
      ->OnComplete(To(this, [this] {
        // The number below takes the open colours before its masked copy disappears, so the locked
        // ones don't show again.
        ShowOpen();
        numberMaskContainer->object->SetActive(false);
      }));
}

// ---- skipping the race

void RacesLevelTab::OnSkipClick() { SkipPopup::ShowSkipPopup(race, To<&RacesLevelTab::OnSkipReturned>(this)); }

void RacesLevelTab::OnSkipReturned(Ref<UIPopupBase> popup) {
  const auto skipPopup = popup.As<SkipPopup>();
  const auto racesPopup = UIPopupManager::Instance()->GetPopupInstance<UI::Popups::RacesPopup>(UIPopupType::Races);
  // Nothing is refreshed if the player left SkipPopup without skipping, or if there is no
  // RacesPopup instance by then.
  if (skipPopup && skipPopup->DidSkipRace() && racesPopup) racesPopup->OnRaceSkipped();
}
