#pragma once
#include <optional>
#include <vector>
#include "engine/core/Static.h"
#include "game/race/cinematics/CinematicShot.h"
#include "game/race/session/GameEvents.h"

namespace KovraEngine {

// Texts that the HUD shows over the picture:
//   elSegundoIntroTitle   the race's title, in all cutscenes
//   closeOverlays         not used by the game yet
//   tapToDrop             asks the player to tap
ENUM(cinematicOverlayRequestType, elSegundoIntroTitle, closeOverlays, tapToDrop)

// A sequence of shots that a level shows before its race. A tap can skip ahead to one of them.
class CinematicCutscene : public engine::Component {
 public:
  static engine::Static<engine::Event<cinematicOverlayRequestType>> CinematicOverlayRequest;
  static engine::Static<engine::Event<float>> CloseCinematicOverlays;  // parameter: real time in s until the texts disappear
  engine::Event<ENGINESTATE> CinematicDone;                            // parameter: the state that the race enters next

  struct PlayOptions {
    bool isRepeated = false;  // begins with knownFromShot, since the player has just seen the cutscene
  };
  void Play(PlayOptions options);
  bool IsPlaying() const { return _isPlaying; }

  // ---- called by animations and shots
  void cutSceneDone();  // ends the cutscene
  void sendOverlayRequest(cinematicOverlayRequestType type) { CinematicOverlayRequest(type); }
  void closeOverlays(float delay) { CloseCinematicOverlays(delay); }

  // ---- called by CinematicShot::CutShot
  bool IsCurrent(const CinematicShot& shot) const;
  void PlayNextShot();
  void Skip();  // continues with skipToShot

  // ---- set in the scene
  std::vector<engine::Ref<CinematicShot>> shotList;
  engine::Ref<CinematicShot> skipToShot;     // null: the cutscene can't be skipped
  int skipAllowIndex = 0;                    // index of the first shot that can be skipped
  engine::Ref<CinematicShot> knownFromShot;  // null: a repeated cutscene shows all shots, too
  bool disableLevelAndCarsWhileActive = true;

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
  void AtDisable() override;
  void AtDestruction() override { CinematicDone.RemoveAll(); }

  // ---- not used by the game yet: no scene sets these
  float GlobalCarSpeed = 1;  // factor on the cars' steering during the race's intro
  ENGINESTATE followonState = ENGINESTATE::raceIntro;
  bool hideMainCameraDuringPlayback = false;

 private:
  void PlayShot(size_t index);
  void SwapShots();
  void SkipOnInput();
  bool CanSkip() const;                                                         // true until skipToShot has begun
  std::optional<size_t> IndexOf(const engine::Ref<CinematicShot>& shot) const;  // empty if shotList doesn't contain the shot

  bool _isPlaying = false;
  size_t _shotIndex = 0;                    // index of the shot that was started last
  engine::Ref<CinematicShot> _exitingShot;  // previous shot, which is still visible
  engine::Ref<CinematicShot> _pendingShot;  // replaces _exitingShot as soon as its first picture is ready
  int _cutFrameDelayBuffer = 0;             // number of frames since _pendingShot was started
};

}  // namespace KovraEngine
