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
  if (Data()->DidCrash)
    MoveOffScreen();  // a crashed car respawns, so its panel is kept; after a takedown, OnUpdate switches it off
  else FollowCar();
}

static const char* IconOf(TakedownTargetType type) {
  switch (type) {
    case TakedownTargetType::Boss: return "Boss";
    case TakedownTargetType::Special: return "Shield";
    default: return "Brakmor";  // the gang to which ordinary targets belong
  }
}

// Loads the icon of the target's type in endless takedown races, the driver's takedown icon in other takedown races, and the
// driver's avatar in all other races.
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
