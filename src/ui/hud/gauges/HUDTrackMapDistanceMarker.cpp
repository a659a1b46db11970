/*
 * Shows how far the player's car is from the bound track piece, in a major and a minor text. A
 * piece can be bound before AtCreation: OnBinding then sets only the icon's colour, and AtEnable
 * fills in the distance. Later, EachFrame keeps it current, and the texts change only with a new
 * whole metre or a new binding.
 */
#include "ui/hud/gauges/HUDTrackMapDistanceMarker.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/physics/DriftCar.h"

using namespace engine;

namespace UI {

REGISTER(HUDTrackMapDistanceMarker);

void HUDTrackMapDistanceMarker::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Icon);
  FIELD(m_DistanceTextContainer);
  FIELD(m_DistanceMajorText);
  FIELD(m_DistanceMinorText);
  FIELD(m_UnitsText);
  FIELD(m_ColorStandard);
  FIELD(m_ColorRepair);
}

void HUDTrackMapDistanceMarker::AtCreation() {
  mAnimator = object->Get<Animator>();
  mAwake = true;
}

void HUDTrackMapDistanceMarker::AtEnable() {
  m_UnitsText->SetText(UserSettingsData::DistanceUnitName());
  UpdateDistanceValue(GetDistanceToCheckpoint());
}

void HUDTrackMapDistanceMarker::OnBinding(Ref<KovraEngine::TrackPiece> piece) {
  m_Icon->SetColor(piece->isHealthRestoreCheckpoint ? m_ColorRepair : m_ColorStandard);
  if (mAwake) UpdateDistanceValue(GetDistanceToCheckpoint(), Redraw::Always);  // otherwise AtEnable does that
}

float HUDTrackMapDistanceMarker::GetDistanceToCheckpoint() const {
  // Without a piece the distance is 0, which also makes the marker inactive. Past the checkpoint
  // it is negative.
  return Data() ? Data()->firstAINode()->trackProgressValue - GameEngine::PlayerCar()->TrackProgressVal() : 0;
}

void HUDTrackMapDistanceMarker::UpdateDistanceValue(float distance, Redraw redraw) {
  constexpr float minDistance = 10;  // m, below which the marker is inactive
  // Stands before the return because it uses the exact distance: from 10.4 to 10 m the whole
  // metres stay at 10, yet Active must become false.
  if (mAnimator) mAnimator->SetBool("Active", distance > minDistance);
  const int meters = int(std::floor(distance));
  if (redraw == Redraw::IfChanged && meters == mCurrentDistance) return;
  mCurrentDistance = meters;
  // A negative distance is displayed as 0, while mCurrentDistance keeps its sign.
  mTexts.Show(std::max(meters, 0), *m_DistanceMajorText, *m_DistanceMinorText);
}

void HUDTrackMapDistanceMarker::InvertTextContainerPosition() {
  constexpr float gap = 20;  // units between the texts and the middle of the icon
  m_DistanceTextContainer->SetPivot({1, 1});
  m_DistanceTextContainer->SetLocalPosition({-gap, m_DistanceTextContainer->LocalPosition().y, 0});
}

}  // namespace UI
