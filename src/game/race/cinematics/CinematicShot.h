#pragma once
#include <string>
#include <vector>
#include "engine/animation/Animator.h"
#include "engine/core/Transform.h"

class Explosion;
namespace engine {
class Camera;
}

namespace KovraEngine {

class CinematicCutscene;
class TriggerableSetPiece;

// One shot of a cutscene: an object with a camera, and further objects that are shown with it. Its animation ends it by calling
// Cut.
class CinematicShot : public engine::Component {
 public:
  struct CutOptions {
    bool skipped = false;  // continues with the cutscene's skipToShot instead of the next shot
  };
  void Play();
  void CutShot(CutOptions options);  // ends the shot, or switches to the next camera of cameraList
  void SetParent(engine::Ref<CinematicCutscene> scene) { _parentScene = scene; }

  // ---- called by its animation
  void Cut() { CutShot({}); }
  void TriggerExplosion(const std::string& id);  // creates an explosion at each child with this name; it damages a player nearby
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
  std::vector<engine::Ref<engine::Camera>> cameraList;  // shown in turn, until Cut is called during the last one
  std::vector<engine::Ref<engine::SceneObject>> disableObjectsOnExit;
  std::vector<engine::Ref<TriggerableSetPiece>> SPAList;  // the set pieces that TriggerSPAByID can trigger
  void TriggerSPAByID(const std::string& id);             // for animations: triggers the set pieces of SPAList that have this id
  bool useCustomFogDist = false;
  float customFogDist = 0;  // how much farther away the fog begins, in m

 protected:
  engine::Ref<CinematicCutscene> _parentScene;

  // ---- not used by the game yet: for subclasses that react when the shot plays or is cut
  virtual void OnPlay() {}
  virtual void OnCut() {}

 private:
  void Leave(CutOptions options);  // lets the cutscene go on
  bool SwitchToNextCamera();       // false if there is none
  size_t _cameraIndex = 0;
};

}  // namespace KovraEngine
