/*
 * Fits the full-screen scene to the mission behind the current line. Initialize first picks the
 * panel settings and then lets the base class set up the panel; after that, each part is filled or
 * hidden according to the mission's race, its car restriction and the state of the dialogue. The
 * line must have a mission, since it is read without a null check.
 */
#include "ui/dialogue/ConversationPopupMissionModule.h"
#include "engine/core/Register.h"
#include "game/data/missions/DMissionDialogue.h"
#include "game/data/races/RaceModeName.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/ui/Copy/Footer.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/meta/missions/MissionData.h"
#include "ui/missions/MissionItem.h"

using namespace engine;

namespace UI::Popups {

REGISTER(ConversationPopupMissionModule);

void ConversationPopupMissionModule::Declare(Declaration& d) {
  ConversationPopupFullModule::Declare(d);
  FIELD(raceModeText);
  FIELD(raceModeIcon);
  FIELD(carRestrictionContainer);
  FIELD(carRestrictionText);
  FIELD(completeContainer);
  FIELD(completeContainerGlow);
  FIELD(buttonLabel);
}

void ConversationPopupMissionModule::AtDestruction() {
  // The glow pulses in an endless loop, so it would not end by itself before the image goes.
  Tween::KillAll(completeContainerGlow);
  ConversationPopupFullModule::AtDestruction();
}

void ConversationPopupMissionModule::Initialize() {
  const auto* dialogue = dynamic_cast<const DMissionDialogue*>(line.dialogue.Get());  // null if the line is from another sheet
  const bool hasOwnPanel = dialogue && dialogue->missionPanelOverride;
  // A panel set in the dialogue wins over the mission's. This has to come before the base
  // Initialize, which calls SetBackground, and that reads panelSettings. If the result is null,
  // the background and colours are left as they are.
  panelSettings = hasOwnPanel ? dialogue->missionPanelOverride : line.mission->Mission()->missionPanel;
  ConversationPopupFullModule::Initialize();
  ShowRaceMode();
  ShowCarRestriction();
  ShowCompleted();
  SetButtonLabel();
}

void ConversationPopupMissionModule::SetBackground() {
  if (panelSettings) ShowBackground(panelSettings->dialogueBG);
}

void ConversationPopupMissionModule::ShowRaceMode() {
  const Row<DMissionRace> race = line.mission->Mission()->race;
  // Switches the parent of the label, so that whatever else lies under it disappears too when the
  // mission has no race.
  raceModeText->object->Parent()->SetActive(bool(race));
  if (!race) return;
  raceModeText->SetText(RaceModeName(race->raceMode));
  raceModeIcon->SetSprite(RaceIcon(*race));

  const bool hasOwnColor = panelSettings && panelSettings->iconColor != Color::Hex(0);  // black stands for the template's colour
  if (!hasOwnColor) return;
  raceModeText->SetColor(panelSettings->iconColor);
  raceModeIcon->SetColor(panelSettings->iconColor);
}

// Returns the required type of car, or else the tier, or else the specific car.
static std::string CarRestrictionText(const MissionData& mission) {
  if (mission.RestrictedCarType() != eCarType::None) return DCar::GetCategoryFilterCopy(mission.RestrictedCarType());
  // The tier appears as the number of its enum value: for the value 3, the tier's name is followed
  // by " 3".
  if (mission.RestrictedCarTier() != eCarTier::None)
    return DCar::GetTierName() + " " + std::to_string(int(mission.RestrictedCarTier()));
  const Row<DCar> car = Data_Cars::car().Item(mission.RestrictedCarID()).Get();
  // An ID that matches no car gives an empty text.
  return car ? car->GetModelAndManufacturer({.boldModel = true}) : "";
}

void ConversationPopupMissionModule::ShowCarRestriction() {
  const MissionData& mission = *line.mission;
  // The restriction matters before the race, so lines about a result hide it.
  const bool isShown = line.dialogue->state == DDialogue::eState::Start && mission.HasCarRestriction();
  carRestrictionContainer->SetActive(isShown);
  if (isShown) carRestrictionText->SetText(CarRestrictionText(mission));
}

void ConversationPopupMissionModule::ShowCompleted() {
  const bool isWon = line.dialogue->state == DDialogue::eState::Win;
  completeContainer->SetActive(isWon);
  // Comes before the early return, so that a pulse from a previous line also stops if this line is
  // no victory. After a second victory line, there is still just one tween on the glow.
  Tween::KillAll(completeContainerGlow);
  if (!isWon) return;

  constexpr float faintGlow = .4f, brightGlow = .8f;  // opacity
  constexpr float duration = 2;                       // s from the faint to the bright glow
  completeContainerGlow->SetAlpha(faintGlow);
  // Yoyo plays each second loop backwards: opacity goes from .4 to .8 in 2 s and back in another 2
  // s, so a full pulse takes 4 s.
  Tween::Fade(completeContainerGlow, brightGlow, duration)->SetEase(Ease::Linear)->SetLoops(-1, LoopType::Yoyo)->SetUnscaled();
}

void ConversationPopupMissionModule::SetButtonLabel() {
  std::string buttonCopy = line.ButtonCopy();
  if (buttonCopy.empty()) {
    // In a briefing of three lines without button texts of their own, the first two say Continue
    // and the last says Accept.
    const bool startsMission = line.dialogue->state == DDialogue::eState::Start && !line.Next();
    buttonCopy = (startsMission ? UICopy::Footer_Accept() : UICopy::General_Continue())->copy();
  }
  buttonLabel->SetText(buttonCopy);
}

}  // namespace UI::Popups
