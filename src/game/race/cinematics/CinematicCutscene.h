#pragma once
#include <optional>
#include <vector>
#include "engine/core/Static.h"
#include "game/race/cinematics/CinematicShot.h"
#include "game/race/session/GameEvents.h"

namespace KovraEngine {

// Texts over the picture. elSegundoIntroTitle: the race's title, in all films. closeOverlays: not used yet. tapToDrop: asks the
// player to tap.
ENUM(cinematicOverlayRequestType, elSegundoIntroTitle, closeOverlays, tapToDrop)

// A sequence of shots that a level shows before its race. A tap can skip ahead to one of them. The HUD shows texts over the
// picture.
class CinematicCutscene : public engine::Component {
 public:
  static engine::Static<engine::Event<cinematicOverlayRequestType>> CinematicOverlayRequest;
  static engine::Static<engine::Event<float>> CloseCinematicOverlays;  // parameter: real time in s until the overlays close
  engine::Event<ENGINESTATE> CinematicDone;                            // parameter: the state that the race enters next

  struct PlayOptions {
    bool isRepeated = false;  // shows only the end to a player who has just seen the scene
  };
  void Play(PlayOptions options);
  bool IsPlaying() const { return _isPlaying; }

  // ---- called by shots and animations
  void cutSceneDone();  // ends the scene
  void sendOverlayRequest(cinematicOverlayRequestType type) { CinematicOverlayRequest(type); }
  void closeOverlays(float delay) { CloseCinematicOverlays(delay); }  // hides the texts

  // ---- set in the scene
  std::vector<engine::Ref<CinematicShot>> shotList;
  engine::Ref<CinematicShot> skipToShot;     // null: the scene can't be skipped
  int skipAllowIndex = 0;                    // index of the first shot that can be skipped
  engine::Ref<CinematicShot> knownFromShot;  // first shot for players who have just seen the scene; null: all shots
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
  friend class CinematicShot;

  // How the next shot begins: CinematicShot::CutShot calls PlayNextShot or Skip, and these call PlayShot. SwapShots shows the shot.
  void PlayNextShot();
  bool IsCurrent(const CinematicShot& shot) const { return _shotIndex < shotList.size() && shotList[_shotIndex].Get() == &shot; }
  void Skip();  // continues with skipToShot

  void PlayShot(size_t index);
  void SwapShots();
  bool CanSkip() const;  // true if skipToShot is still ahead
  void SkipOnInput();
  std::optional<size_t> IndexOf(const engine::Ref<CinematicShot>& shot) const;  // empty if shotList doesn't contain the shot

  size_t _shotIndex = 0;
  int _cutFrameDelayBuffer = 0;             // number of frames since _pendingShot started
  engine::Ref<CinematicShot> _exitingShot;  // previous shot, which is still visible
  engine::Ref<CinematicShot> _pendingShot;  // replaces _exitingShot as soon as its first picture is ready
  bool _isPlaying = false;
};

}  // namespace KovraEngine
