#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "game/data/store/DCase.h"

// A case, seen by a camera of its own, in a dark hall or alone on a clear picture: it drops in, opens and spits out cards, or
// flies to another place of the picture. Whoever shows it hears of each moment. It runs on real time.
class CaseAnimation : public engine::Component {
 public:
  engine::Callback<> OnCaseCameIn, OnCaseOpen, OnSpitCard, OnFlipCard;

  static engine::Ref<CaseAnimation> Create();  // away from all else that is in the scene
  void Reset();                                // nothing is there
  void SetHallVisible(bool visible);           // false: whatever lies behind the picture is seen
  void SetCase(const DCase& of);               // with its colours, clips, lights and embers
  void Stand();                                // it is there at once
  void DropIn();
  void OpenCase();     // it is there already, or comes in first
  void SpitCardOut();  // while one is coming out: that one at once
  void SetCaseIdle();
  bool IsCaseIdle() const { return isIdle; }
  // Spins and shrinks on its way. Place and width: shares of the picture, from its bottom left
  void FlyTo(engine::Vector2 place, float width, engine::Callback<> arrived);
  void Hurry();                                          // what moves comes to its end at once
  void LerpCameraToTarget(bool toTarget, bool instant);  // so that the case stands aside, or back
  void SetLevelUpEffectsVisible(bool visible);

  engine::Ref<engine::Transform> CaseTransform() const { return caseTransform; }
  void ShowIn(engine::Ref<engine::RawImage> image);  // each frame; the picture has as many pixels as the image

  void AtCreation() override;
  void AtDestruction() override;

 private:
  engine::Ref<engine::Sequence> Restart();
  void SetResolution(engine::Vector2 pixels);  // the same again keeps the picture
  void SetClips(const std::string& name);
  void SetEmbersColor(std::string_view name);
  void SetLightsVisible(bool visible);
  void Arrive();
  void Opened();
  void CardIsOut();
  void SetGlow(float intensity);
  engine::Ref<engine::Tween> Shine(float intensity, float duration);

  engine::Ref<engine::Camera> caseCamera;
  engine::Ref<engine::Transform> caseTransform, lid;
  engine::Ref<engine::SceneObject> floor;
  engine::Ref<engine::Light> glow;          // from inside
  engine::Ref<engine::MeshRenderer> shine;  // the same, as it rises
  engine::Ref<engine::ParticleSystem> embers, idleParticles, levelUpEffects;
  engine::Ref<engine::Sequence> playing;
  engine::Owned<engine::RenderTexture> rt;
  bool isIdle = true, isThere = false;
};
