#pragma once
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

ENUM(cinematicOverlayRequestType, elSegundoIntroTitle, closeOverlays, tapToDrop)

// One shot of a cut-scene: an object with its cameras, and what shows up with it. Its content ends it with Cut.
class CinematicShot : public engine::Component {
 public:
  void Play();
  void Cut() { CutShot(false); }
  void CutShot(bool skipped);  // to its next camera; after the last one, to the next shot
  void SetParent(engine::Ref<CinematicCutscene> scene) { _parentScene = scene; }

  // ---- for its animation
  void TriggerSPAByID(const std::string& id);
  void TriggerExplosion(const std::string& id);  // at each of its children of that name; hurts the player within 15 m
  void PlayAudio(const std::string& id);
  void StopAudio(const std::string& id);

  // ---- set in the scene
  engine::Ref<engine::Animator> anim;  // begins anew each time that it plays
  std::vector<engine::Ref<TriggerableSetPiece>> SPAList;
  engine::Ref<Explosion> explosionTemplate;  // none: the usual one
  std::vector<engine::Ref<engine::Camera>> cameraList;
  std::vector<engine::Ref<engine::SceneObject>> enableObjectsOnPlay, disableObjectsOnExit;
  bool hasNoPicture = false;  // that of the shot before it stays
  bool useCustomFogDist = false;
  float customFogDist = 0;

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

 protected:
  virtual void OnPlay() {}
  virtual void OnCut() {}
  engine::Ref<CinematicCutscene> _parentScene;

 private:
  size_t _cameraIndex = 0;
};

// Shots that a level shows one after the other before its race. A tap can lead ahead to one of them. What is to be read over
// the picture, the HUD shows.
class CinematicCutscene : public engine::Component {
 public:
  static engine::Static<engine::Event<cinematicOverlayRequestType>> CinematicOverlayRequest;
  static engine::Static<engine::Event<float>> CloseCinematicOverlays;  // s of real time, until they go
  engine::Event<ENGINESTATE> CinematicDone;                            // what the race goes on with

  void Play(bool isKnown = false);  // isKnown: who drives the race again sees only how it ends
  bool IsPlaying() const { return _isPlaying; }
  void PlayNextShot();
  void PlayShot(size_t index);
  void Skip();
  void cutSceneDone();
  void sendOverlayRequest(cinematicOverlayRequestType type) { CinematicOverlayRequest(type); }
  void closeOverlays(float delay) { CloseCinematicOverlays(delay); }

  // ---- set in the scene
  std::vector<engine::Ref<CinematicShot>> shotList;
  engine::Ref<CinematicShot> skipToShot;     // none: nobody can skip
  int skipAllowIndex = 0;                    // from this shot on
  engine::Ref<CinematicShot> knownFromShot;  // with this one it begins for those who know it; none: all of it
  float GlobalCarSpeed = 1;                  // factor for all cars, until the race has begun
  ENGINESTATE followonState = ENGINESTATE::raceIntro;
  bool disableLevelAndCarsWhileActive = true, hideMainCameraDuringPlayback = false;

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
  void AtDisable() override;
  void AtDestruction() override { CinematicDone.RemoveAll(); }

 private:
  void CheckForSkip();
  void SwapShots();
  size_t IndexOf(const engine::Ref<CinematicShot>& shot) const;  // beyond the last one: it isn't there
  size_t _shotIndex = 0;
  int _cutFrameDelayBuffer = 0;  // frames since the cut
  engine::Ref<CinematicShot> _exitingShot, _pendingShot;
  bool _isPlaying = false;
};

}  // namespace KovraEngine
