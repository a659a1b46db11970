#pragma once
#include <string>
#include <vector>
#include "engine/animation/Animator.h"
#include "engine/core/Static.h"
#include "game/race/session/GameEvents.h"

class Explosion;
namespace engine {
class Camera;
}

namespace KovraEngine {

class CinematicCutscene;
class TriggerableSetPiece;

// Texts over the picture. elSegundoIntroTitle: the race's title, in all films. closeOverlays: not used yet. tapToDrop: asks the
// player to tap.
ENUM(cinematicOverlayRequestType, elSegundoIntroTitle, closeOverlays, tapToDrop)

// One shot of a cutscene: an object with a camera, and further objects that are shown with it. Its animation ends it by calling
// Cut.
class CinematicShot : public engine::Component {
 public:
  void Play();
  struct CutOptions {
    bool skipped = false;  // the player has skipped the shot: the scene continues with skipToShot instead of the next shot
  };
  void CutShot(CutOptions options);  // ends the shot: called by Cut, and by the cutscene when the player skips the shot
  void SetParent(engine::Ref<CinematicCutscene> scene) { _parentScene = scene; }

  // ---- called by its animation
  void Cut() { CutShot({.skipped = false}); }
  // Creates an explosion at each child with this name, which damages the player within 15 m.
  void TriggerExplosion(const std::string& id);
  void PlayAudio(const std::string& id);
  void StopAudio(const std::string& id);

  // ---- set in the scene
  engine::Ref<engine::Animator> anim;        // restarted whenever the shot plays
  engine::Ref<Explosion> explosionTemplate;  // null: the default explosion
  std::vector<engine::Ref<engine::SceneObject>> enableObjectsOnPlay;
  bool hasNoPicture = false;  // the picture of the previous shot stays visible

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

  // ---- not used by the game yet
  std::vector<engine::Ref<engine::Camera>> cameraList;  // shown in turn: each Cut switches to the next, the last one ends the shot
  std::vector<engine::Ref<engine::SceneObject>> disableObjectsOnExit;
  std::vector<engine::Ref<TriggerableSetPiece>> SPAList;  // the set pieces that TriggerSPAByID can trigger
  void TriggerSPAByID(const std::string& id);             // for animations: triggers the set pieces of SPAList that have this id
  bool useCustomFogDist = false;
  float customFogDist = 0;  // how much farther away the fog begins, in m

 protected:
  engine::Ref<CinematicCutscene> _parentScene;

  // ---- not used by the game yet
  virtual void OnPlay() {}
  virtual void OnCut() {}

 private:
  bool SwitchToNextCamera();  // false if there is none
  size_t _cameraIndex = 0;
};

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

  // From one shot to the next: CinematicShot::CutShot calls PlayNextShot or Skip, and these call PlayShot. SwapShots shows the
  // shot.
  void PlayNextShot();
  bool IsCurrent(const CinematicShot& shot) const { return _shotIndex < shotList.size() && shotList[_shotIndex].Get() == &shot; }
  void Skip();  // continues with skipToShot

  void PlayShot(size_t index);
  void SwapShots();
  bool CanSkip() const;  // true if skipToShot is still ahead
  void CheckForSkip();
  size_t IndexOf(const engine::Ref<CinematicShot>& shot) const;  // shotList.size() if not found
  size_t _shotIndex = 0;
  int _cutFrameDelayBuffer = 0;             // number of frames since _pendingShot started
  engine::Ref<CinematicShot> _exitingShot;  // still visible
  engine::Ref<CinematicShot> _pendingShot;  // replaces _exitingShot as soon as its first picture is ready
  bool _isPlaying = false;
};

}  // namespace KovraEngine
