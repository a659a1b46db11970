#include "ui/garage/GarageGridObjective.h"
#include <ranges>
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/dialogue/DStoryCharacter.h"
#include "game/data/races/DRace.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/framework/UIColors.h"

using namespace engine;

REGISTER(GarageGridObjective);

void GarageGridObjective::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(characterImage);
  FIELD(objectiveDescription);
  FIELD(requiresHeader);
  FIELD(arrow);
  FIELD(strip);
  FIELD(restrictionItem);
  CALL(ToggleExpend);
}

// ---- contents

void GarageGridObjective::SetObjective() {
  const Row<DRace> race = Data()->RaceContext;
  if (!race) return LogError("GarageGridObjective::SetObjective Data || Data.RaceContext is null", this);
  const auto mission = Storage::User().ProgressData().currentMission;
  // The panel describes the mission if it can only be played in a certain game mode, which is that of this race. Other missions
  // progress in any race.
  const bool describesMission = mission && mission->HasGameModeRestriction();
  objectiveDescription->SetText(describesMission ? DRace::GetRaceObjectiveText(race) : race->GetRaceDescription());
  if (Row<DStoryCharacter> character = DRace::GetRaceObjectiveCharacter(race)) character->GetCharacterImageAsync(characterImage);
}

// Returns which cars the selected challenge requires. Other game modes have no restriction that this panel shows.
static CarRestriction RestrictionOfChallenge() {
  const UserProgressData& progress = Storage::User().ProgressData();
  const Row<DGameMode> mode = progress.currentGameMode;
  if (!mode || mode->GameMode() != eGameMode::Challenge) return {};
  const auto challenge = progress.GetChallengeInfo(mode);
  return challenge ? challenge->CarRestrictionCurrent() : CarRestriction();
}

void GarageGridObjective::SetRestriction() {
  const CarRestriction restriction = RestrictionOfChallenge();
  requiresHeader->object->SetActive(restriction.HasAnyRestrictions());
  restrictionItem->object->SetActive(false);
  if (!restriction.carTypes.empty()) ShowTypes(restriction.carTypes);
  else ShowRarities(restriction.carRarities);
}

static constexpr int maxPanels = 2;  // there is no room for more types or rarities

// Types and rarities of which the player has no car are red.
static Color ColorFor(bool isOwned) { return isOwned ? UIColors::Font_White : UIColors::Font_Red; }

void GarageGridObjective::ShowTypes(const std::vector<eCarType>& types) {
  for (eCarType type : types | std::views::take(maxPanels)) {
    const bool isOwned = Storage::User().GarageData().IsCarInGarage(type, LoanedCars::Exclude);
    const Ref<CarTypePanel> panel = AddPanel();
    panel->SetCarType(type);
    panel->SetTypeColor(ColorFor(isOwned));
  }
}

void GarageGridObjective::ShowRarities(const std::vector<eRarity>& rarities) {
  for (eRarity rarity : rarities | std::views::take(maxPanels)) {
    const bool isOwned = Storage::User().GarageData().HasAnyCarsOfRarity(rarity);
    AddPanel()->SetCarRarity(rarity, ColorFor(isOwned));
  }
}

Ref<CarTypePanel> GarageGridObjective::AddPanel() {
  const Ref<SceneObject> panel = restrictionItem->object->Copy(restrictionItem->object->Parent());
  panel->SetActive(true);
  return panel->Get<CarTypePanel>();
}

// ---- position

void GarageGridObjective::UpdateDimensionsAndLayout(float newStart) {
  GarageGridSection::UpdateDimensionsAndLayout(newStart);
  const int scrollAxis = list->ScrollAxis();
  length = RectOf(*object).Size()[scrollAxis];
  list->SetPinnedLength(strip->Size()[scrollAxis]);
  object->SetAsLastSibling();  // the cars pass beneath it
  OnViewScrolled();
  Tween::KillAll(arrow);
  arrow->SetAngle(ArrowAngle());
}

// Returns the arrow's rotation in degrees. It points in the direction in which the panel moves when the strip is pressed.
float GarageGridObjective::ArrowAngle() const {
  if (IsPortrait()) return collapsed ? 180 : 0;
  return collapsed ? 270 : 90;
}

float GarageGridObjective::CollapseLength() const {
  constexpr float minLength = 1;  // units; OnViewScrolled divides by this length
  return std::max(length - strip->Size()[list->ScrollAxis()], minLength);
}

void GarageGridObjective::OnViewScrolled() {
  const float scrollOffset = list->ScrollOffset();
  // The panel scrolls with the list until only its strip is left, which stays at the edge.
  SetPositionAlongAxis(RectOf(*object), std::max(0.f, scrollOffset - CollapseLength()));
  characterImage->SetAlpha(1 - Clamp01(scrollOffset / CollapseLength()));

  const bool wasCollapsed = collapsed;
  collapsed = scrollOffset >= CollapseLength();
  if (collapsed == wasCollapsed) return;
  Tween::KillAll(arrow);
  Tween::LocalRotate(arrow, {0, 0, ArrowAngle()}, .15f)->SetUnscaled();
}

void GarageGridObjective::ToggleExpend() { list->ScrollTo(collapsed ? 0 : CollapseLength(), /*duration=*/.2f); }
