#include "ui/hud/markers/HUDFloatingInfoOpponents.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/races/RaceOpponent.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/assets/Assets.h"
#include "ui/hud/HUDStrings.h"
#include "ui/hud/markers/HUDFloatingInfoHealthBar.h"

using namespace engine;

namespace UI {

REGISTER(HUDFloatingInfoRaceOpponent);
REGISTER(HUDFloatingInfoTakedownOpponent);
REGISTER(HUDFloatingInfoTakedownOpponentTutorial);

// ---- race opponents

void HUDFloatingInfoRaceOpponent::Declare(Declaration& d) {
  HUDFloatingInfo::Declare(d);
  FIELD(m_RacePositionText);
}

int HUDFloatingInfoRaceOpponent::RacePosition() const { return Data()->CurrentRacePosition + 1; }

void HUDFloatingInfoRaceOpponent::UpdateRacePosition(int position, Redraw redraw) {
  constexpr int positionCount = 20;  // more than any race has
  static const HUDStrings strings(positionCount, "0");
  if (mRacePosition == position && redraw == Redraw::IfChanged) return;
  mRacePosition = position;
  m_RacePositionText->SetText(strings.Get(position));
}

// ---- takedown targets

void HUDFloatingInfoTakedownOpponent::Declare(Declaration& d) {
  HUDFloatingInfo::Declare(d);
  FIELD(m_IconImage);
  FIELD(m_HealthBarSegmentWidth);
}

void HUDFloatingInfoTakedownOpponent::OnUnbinding(Car car) {
  HUDFloatingInfo::OnUnbinding(car);
  Assets::UnloadResourcesTexture(m_IconImage);
}

void HUDFloatingInfoTakedownOpponent::OnInitialize() {
  m_IconImage->SetTexture(LoadIcon());
  m_HealthBar->SetWidth(m_HealthBarSegmentWidth * float(Data()->maxTakedownHits));
}

void HUDFloatingInfoTakedownOpponent::OnUpdate() {
  if (Data()->DidGetTakenDown) object->SetActive(false);
}

void HUDFloatingInfoTakedownOpponent::OnCameraUpdated() {
  if (Data()->DidCrash) MoveOffScreen();  // a car that has only crashed returns, and its panel with it
  else FollowCar();
}

static const char* IconOf(TakedownTargetType type) {
  switch (type) {
    case TakedownTargetType::Boss: return "Boss";
    case TakedownTargetType::Special: return "Shield";
    default: return "Brakmor";
  }
}

// In endless takedown races, the icon shows the type of the target; in other takedown races, its driver. Targets in other races
// have their driver's avatar.
Ref<Texture> HUDFloatingInfoTakedownOpponent::LoadIcon() const {
  if (!Data()) return nullptr;
  const Row<DRace> race = GameEngine::currentRace;
  const auto target = Data()->object->Get<KovraEngine::TakedownOpponentData>();
  if (target && race && race->IsModeEndlessTakedown())
    return Assets::LoadTexture(ResourceDirectory::uiTakedownTargetIcons, IconOf(target->TargetType));
  const Row<DOpponentCharacter> character = Data()->opponentData ? Data()->opponentData->character : nullptr;
  if (!character) return nullptr;
  return race && race->IsModeAnyTakedown() ? character->GetTakedownIcon() : character->GetAvatar();
}

void HUDFloatingInfoTakedownOpponentTutorial::Declare(Declaration& d) {
  HUDFloatingInfoTakedownOpponent::Declare(d);
  FIELD(tutorialTargetImage);
}

}  // namespace UI
