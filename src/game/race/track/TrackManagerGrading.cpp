// The colours of the track. The race has a colour scheme, which the level or its environment determines. A piece can have its own
// scheme, gradeOverride, which is blended in and out while the player drives towards the piece and leaves it. No piece has one yet.
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref;

namespace KovraEngine {

// Makes the road shine if it rains, as the race's colour scheme determines.
void TrackManager::ApplyColorGrading() {
  for (const Piece& piece : _activeTrackPieces) piece->RunMaterialSwapsForActiveGrade();
}

void TrackManager::ApplyTrackPieceGrading(Piece trackPiece, Ref<DriftCar> car) {
  if (!trackPiece || !car) return;
  const float entrance = trackPiece->Entrance->Position().z;
  const float exit = trackPiece->Exit->Position().z;
  const float position = car->object->Transform()->Position().z;
  ApplyTrackPieceGrading(trackPiece, engine::Clamp01((position - entrance) / (exit - entrance)));
}

static COLORGRADE_ENVIRONMENT OwnScheme(const Ref<TrackPiece>& piece) {  // None: the race's scheme applies
  return piece ? piece->gradeOverride : COLORGRADE_ENVIRONMENT::None;
}

// Shows a scheme, but keeps the race's scheme as the current one of the ColorGradeManager.
static void ShowScheme(COLORGRADE_ENVIRONMENT scheme, ColorSchemeOptions options = {}) {
  const COLORGRADE_ENVIRONMENT raceScheme = ColorGradeManager::CurrentEnvironment();
  ColorGradeManager::Instance()->ApplyScheme(scheme, options);
  ColorGradeManager::SetEnvironment(raceScheme);
}

// share: 0 shows only the first scheme, 1 only the second
static void ShowBlend(COLORGRADE_ENVIRONMENT from, COLORGRADE_ENVIRONMENT to, float share) {
  ShowScheme(from, {.forceUpdate = true});  // LerpScheme blends from the scheme that was applied last
  ColorGradeManager::Instance()->LerpScheme(to, share);
}

void TrackManager::ApplyTrackPieceGrading(Piece trackPiece, float progress) {
  constexpr COLORGRADE_ENVIRONMENT none = COLORGRADE_ENVIRONMENT::None;
  if (!trackPiece || !ColorGradeManager::IsInstantiated()) return;
  const COLORGRADE_ENVIRONMENT raceScheme = ColorGradeManager::CurrentEnvironment();
  const COLORGRADE_ENVIRONMENT scheme = OwnScheme(trackPiece);
  const COLORGRADE_ENVIRONMENT nextScheme = OwnScheme(trackPiece->nextTrackPiece);
  if (scheme == none && nextScheme == none) return;
  if (scheme == none) return ShowBlend(raceScheme, nextScheme, progress);
  if (!trackPiece->nextTrackPiece || nextScheme == scheme) return ShowScheme(scheme);
  if (nextScheme != none) return ShowBlend(scheme, nextScheme, progress);

  // The race's scheme follows. If it also came before, this piece blends its own scheme in and out, with half its strength in the
  // middle of the piece.
  // Known fault: the piece before has already blended the scheme in completely, so the colours jump at the seam.
  const bool isBetweenRaceSchemes = trackPiece->prevTrackPiece && OwnScheme(trackPiece->prevTrackPiece) == none;
  const bool isBlendingIn = isBetweenRaceSchemes && progress < .5f;
  ShowBlend(raceScheme, scheme, isBlendingIn ? progress : 1 - progress);
}

}  // namespace KovraEngine
