// The colours of the track. The race has a colour scheme, which the level or its environment determines. A piece can have its own
// scheme, gradeOverride, which is blended in and out while the player drives towards the piece and leaves it. No piece has one yet.
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref;

namespace KovraEngine {

void TrackManager::ApplyColorGrading() {
  for (Piece piece : _activeTrackPieces) piece->RunMaterialSwapsForActiveGrade();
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

// Blends the colour schemes of the race, the piece and the next piece, depending on the player's progress along the piece. Only
// what is drawn changes: the race's scheme remains the current one of the ColorGradeManager.
void TrackManager::ApplyTrackPieceGrading(Piece trackPiece, float progress) {
  constexpr COLORGRADE_ENVIRONMENT none = COLORGRADE_ENVIRONMENT::None;
  if (!trackPiece || !ColorGradeManager::IsInstantiated()) return;
  ColorGradeManager& manager = *ColorGradeManager::Instance();
  const COLORGRADE_ENVIRONMENT raceScheme = manager.CurrentEnvironment();
  const COLORGRADE_ENVIRONMENT scheme = OwnScheme(trackPiece);
  const COLORGRADE_ENVIRONMENT nextScheme = OwnScheme(trackPiece->nextTrackPiece);
  if (scheme == none && nextScheme == none) return;

  // LerpScheme changes what was applied last, so ApplyScheme sets where the blend starts. ApplyScheme also makes this scheme the
  // current one, so SetEnvironment makes the race's scheme the current one again.
  const auto blend = [&](COLORGRADE_ENVIRONMENT from, COLORGRADE_ENVIRONMENT to, float share) {
    manager.ApplyScheme(from, {.forceUpdate = true});
    manager.SetEnvironment(raceScheme);
    manager.LerpScheme(to, share);
  };

  // Only the next piece has its own scheme: blends it in.
  if (scheme == none) return blend(raceScheme, nextScheme, progress);

  // The next piece has the same scheme, or there is no next piece: the scheme stays.
  if (!trackPiece->nextTrackPiece || nextScheme == scheme) {
    manager.ApplyScheme(scheme);
    manager.SetEnvironment(raceScheme);
    return;
  }

  // The next piece has another scheme of its own.
  if (nextScheme != none) return blend(scheme, nextScheme, progress);

  // The next piece has the race's scheme: blends this piece's scheme out. If the previous piece had the race's scheme, too, this
  // piece's scheme first rises to half its strength, and then falls from the middle of the piece on.
  const bool isIsolated = trackPiece->prevTrackPiece && OwnScheme(trackPiece->prevTrackPiece) == none;
  const bool isBeginning = isIsolated && progress < .5f;
  blend(raceScheme, scheme, isBeginning ? progress : 1 - progress);
}

}  // namespace KovraEngine
