#pragma once
#include "engine/animation/Animator.h"
#include "engine/core/Static.h"
#include "race/session/GameEvents.h"

namespace engine { class Camera; }

namespace KovraEngine {

class CinematicCutscene;
class TriggerableSetPiece;

ENUM(cinematicOverlayRequestType, elSegundoIntroTitle, closeOverlays, tapToDrop)

// One shot of a cut-scene: an object with its cameras, and what shows up with it. Its content ends it with Cut.
class CinematicShot : public engine::Component {
 public:
  void Play();
  void Cut() { CutShot(false); }
  void CutShot(bool skipped);                          // to its next camera; after the last one, to the next shot
  void SetParent(engine::Ref<CinematicCutscene> scene) { _parentScene = scene; }

  // ---- for its animation
  void TriggerSPAByID(const std::string& id);
  void PlayAudio(const std::string& id);
  void StopAudio(const std::string& id);

  // ---- set in the scene
  engine::Ref<engine::Animator> anim;                  // begins anew each time that it plays
  std::vector<engine::Ref<TriggerableSetPiece>> SPAList;
  std::vector<engine::Ref<engine::Camera>> cameraList;
  std::vector<engine::Ref<engine::SceneObject>> enableObjectsOnPlay, disableObjectsOnExit;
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
  static engine::Static<engine::Event<float>> CloseCinematicOverlays;                  // s of real time, until they go
  engine::Event<ENGINESTATE> CinematicDone;            // what the race goes on with

  void Play();
  bool IsPlaying() const { return _isPlaying; }
  void PlayNextShot();
  void PlayShot(size_t index);
  void Skip();
  void cutSceneDone();
  void sendOverlayRequest(cinematicOverlayRequestType type) { CinematicOverlayRequest(type); }
  void closeOverlays(float delay) { CloseCinematicOverlays(delay); }

  // ---- set in the scene
  std::vector<engine::Ref<CinematicShot>> shotList;
  engine::Ref<CinematicShot> skipToShot;               // none: nobody can skip
  int skipAllowIndex = 0;                              // from this shot on
  ENGINESTATE followonState = ENGINESTATE::raceIntro;
  bool disableLevelAndCarsWhileActive = true, hideMainCameraDuringPlayback = false;

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
  void AtDisable() override;
  void AtDestruction() override { CinematicDone.RemoveAll(); }

 private:
  void CheckForSkip();
  void SwapShots();
  size_t SkipIndex() const;                            // beyond the last one: there is none
  size_t _shotIndex = 0;
  int _cutFrameDelayBuffer = 0;                        // frames since the cut
  engine::Ref<CinematicShot> _exitingShot, _pendingShot;
  bool _isPlaying = false;
};

}  // namespace KovraEngine
