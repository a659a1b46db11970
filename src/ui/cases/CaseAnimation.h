#pragma once
#include "data/store/DCase.h"
#include "engine/animation/Tween.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"

// A case in a dark hall, seen by a camera of its own: it drops in, opens, and spits out cards. Whoever shows it hears of each
// moment. It runs on real time.
class CaseAnimation : public engine::Component {
 public:
  engine::Callback<> OnCaseCameIn, OnCaseOpen, OnSpitCard, OnFlipCard;

  void Reset();                                        // an empty hall
  void SetCase(const DCase& of);                       // in its colours
  void DropIn();
  void OpenCase();                                     // it is there already, or comes in first
  void SpitCardOut();                                  // while one is coming out: that one at once
  void SetCaseIdle();
  bool IsCaseIdle() const { return isIdle; }
  void SetLevelUpEffectsVisible(bool visible);

  void SetResolution(engine::Vector2 pixels);          // the same again keeps the picture
  engine::Ref<engine::RenderTexture> RenderTexture() const { return rt.get(); }

  void AtCreation() override;
  void AtDestruction() override;

 private:
  engine::Ref<engine::Sequence> Restart();
  void Arrive();
  void Opened();
  void CardIsOut();
  engine::Ref<engine::Tween> Shine(float intensity, float duration);

  engine::Ref<engine::Camera> caseCamera;
  engine::Ref<engine::Transform> caseTransform, lid;
  engine::Ref<engine::Light> glow;                     // from inside
  engine::Ref<engine::ParticleSystem> embers, levelUpEffects;
  engine::Ref<engine::Sequence> playing;
  engine::Owned<engine::RenderTexture> rt;
  bool isIdle = true, isThere = false;
};
