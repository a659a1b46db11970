#include "game/race/cinematics/CinematicShot.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "game/audio/AudioManager.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "game/race/setpieces/PyrotechnicsManager.h"
#include "game/race/setpieces/TriggerableSetPiece.h"

namespace KovraEngine {

REGISTER(CinematicShot);

void CinematicShot::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(anim);
  OPTIONAL(explosionTemplate);
  FIELD(enableObjectsOnPlay);
  FIELD(hasNoPicture);
  CALL(Cut);
  CALL(TriggerExplosion);
  CALL(PlayAudio);
  CALL(StopAudio);

  // ---- not used by the game yet
  FIELD(cameraList);
  FIELD(disableObjectsOnExit);
  FIELD(SPAList);
  CALL(TriggerSPAByID);
  FIELD(useCustomFogDist);
  FIELD(customFogDist);
}

void CinematicShot::Play() {
  for (auto& sceneObject : enableObjectsOnPlay)
    if (sceneObject) sceneObject->SetActive(true);
  if (anim) {
    anim->Rebind();
    anim->Update(0);
  }
  OnPlay();
}

void CinematicShot::CutShot(CutOptions options) {
  // A skipped shot stays visible until the next one is ready. If its animation ends meanwhile, it mustn't end the next shot, too.
  if (_parentScene && !_parentScene->IsCurrent(*this)) return;
  const bool continues = SwitchToNextCamera();  // never true yet: no shot has several cameras
  if (!continues) Leave(options);
  OnCut();
}

void CinematicShot::Leave(CutOptions options) {
  for (auto& sceneObject : disableObjectsOnExit)  // not used by the game yet
    if (sceneObject) sceneObject->SetActive(false);

  if (!_parentScene) engine::LogError("### no reference to parent scene >> " + object->name);
  else if (options.skipped) _parentScene->Skip();
  else _parentScene->PlayNextShot();
}

void CinematicShot::TriggerExplosion(const std::string& id) {
  constexpr float radius = 15;  // m
  for (const auto& child : object->Children())
    if (child->name == id)
      PyrotechnicsManager::Instance()->CreateExplosion(explosionTemplate, child->Transform()->Position(), {.DamageRadius = radius});
}

void CinematicShot::PlayAudio(const std::string& id) { KovraAudio::AudioManager::Play(id); }
void CinematicShot::StopAudio(const std::string& id) { KovraAudio::AudioManager::Stop(id); }

// ---- not used by the game yet: fog at a distance of its own, several cameras, and set pieces

void CinematicShot::AtFirstFrame() {
  static const engine::PropertyId fog = "_FogDistModification";
  engine::ShaderGlobals().SetFloat(fog, useCustomFogDist ? customFogDist : 0);
}

bool CinematicShot::SwitchToNextCamera() {
  if (_cameraIndex + 1 >= cameraList.size()) return false;
  cameraList[_cameraIndex]->object->SetActive(false);
  ++_cameraIndex;
  cameraList[_cameraIndex]->object->SetActive(true);
  return true;
}

void CinematicShot::TriggerSPAByID(const std::string& id) {
  for (auto& piece : SPAList) {
    if (!piece) engine::LogError("null animation link in SPA list on " + object->name);
    else if (piece->triggerID == id) piece->Trigger();
  }
}

}  // namespace KovraEngine
