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

ENUM(cinematicOverlayRequestType, elSegundoIntroTitle, closeOverlays, tapToDrop)

// One shot of a cutscene: an object with its cameras, and further objects shown with it. Its animation ends it by calling Cut.
class CinematicShot : public engine::Component {
 public:
  void Play();
  struct CutOptions {
    bool skipped = false;  // by the player
  };
  void Cut() { CutShot({.skipped = false}); }
  // Switches to the next camera of the shot. After the last one, the next shot follows, or skipToShot if the player has skipped.
  void CutShot(CutOptions options);
  void SetParent(engine::Ref<CinematicCutscene> scene) { _parentScene = scene; }

  // ---- called by its animation
  void TriggerSPAByID(const std::string& id);    // triggers the set pieces of SPAList that have this id
  void TriggerExplosion(const std::string& id);  // at each child with this name; damages the player within 15 m
  void PlayAudio(const std::string& id);
  void StopAudio(const std::string& id);

  // ---- set in the scene
  engine::Ref<engine::Animator> anim;                     // restarted whenever the shot plays
  std::vector<engine::Ref<TriggerableSetPiece>> SPAList;  // set pieces that the animation can trigger
  engine::Ref<Explosion> explosionTemplate;               // null: the default explosion
  std::vector<engine::Ref<engine::Camera>> cameraList;
  std::vector<engine::Ref<engine::SceneObject>> enableObjectsOnPlay;
  std::vector<engine::Ref<engine::SceneObject>> disableObjectsOnExit;
  bool hasNoPicture = false;  // the picture of the previous shot stays visible
  bool useCustomFogDist = false;
  float customFogDist = 0;  // m by which the fog begins farther away

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

 protected:
  virtual void OnPlay() {}
  virtual void OnCut() {}
  engine::Ref<CinematicCutscene> _parentScene;

 private:
  size_t _cameraIndex = 0;
};

// A sequence of shots that a level shows before its race. A tap can skip ahead to one of them. The HUD shows texts over the
// picture.
class CinematicCutscene : public engine::Component {
 public:
  static engine::Static<engine::Event<cinematicOverlayRequestType>> CinematicOverlayRequest;
  static engine::Static<engine::Event<float>> CloseCinematicOverlays;  // s of real time until the overlays close
  engine::Event<ENGINESTATE> CinematicDone;                            // with the state that the race enters next

  void Play(bool isRepeated = false);  // isRepeated: shows only the end to a player who has just seen it
  bool IsPlaying() const { return _isPlaying; }
  void PlayNextShot();
  void PlayShot(size_t index);
  void Skip();
  void cutSceneDone();
  void sendOverlayRequest(cinematicOverlayRequestType type) { CinematicOverlayRequest(type); }
  void closeOverlays(float delay) { CloseCinematicOverlays(delay); }

  // ---- set in the scene
  std::vector<engine::Ref<CinematicShot>> shotList;
  engine::Ref<CinematicShot> skipToShot;     // null: the scene can't be skipped
  int skipAllowIndex = 0;                    // first shot that can be skipped
  engine::Ref<CinematicShot> knownFromShot;  // first shot for players who have just seen the scene; null: all shots
  float GlobalCarSpeed = 1;                  // factor for all cars until the race begins
  ENGINESTATE followonState = ENGINESTATE::raceIntro;
  bool disableLevelAndCarsWhileActive = true;
  bool hideMainCameraDuringPlayback = false;

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
  void AtDisable() override;
  void AtDestruction() override { CinematicDone.RemoveAll(); }

 private:
  void CheckForSkip();
  void SwapShots();
  size_t IndexOf(const engine::Ref<CinematicShot>& shot) const;  // shotList.size() if not found
  size_t _shotIndex = 0;
  int _cutFrameDelayBuffer = 0;  // frames since the cut
  engine::Ref<CinematicShot> _exitingShot;
  engine::Ref<CinematicShot> _pendingShot;
  bool _isPlaying = false;
};

}  // namespace KovraEngine
