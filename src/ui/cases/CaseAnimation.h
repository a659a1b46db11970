#pragma once
#include <string>
#include <string_view>
#include "engine/animation/Sequence.h"
#include "engine/interface/Graphics.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "game/data/store/DCase.h"
#include "toolkit/framework/Transition.h"

// A case, rendered by a camera of its own, in a dark hall or on a transparent background: it drops in, opens and ejects cards, or
// flies to another position in the picture. Callbacks tell when a step is over. The animations run in real time.
class CaseAnimation : public engine::Component {
 public:
  enum class Place { Center, Side };  // where the case appears in the picture; Side: beside the cards that it has ejected

  static engine::Ref<CaseAnimation> Create();  // far away from all other objects in the scene
  void Reset();                                // hides the case and its effects, and ends the running animation

  // ---- the picture
  void ShowIn(engine::Ref<engine::RawImage> image);             // has to be called every frame; adapts the resolution to the image
  void SetHallVisible(bool visible);                            // false makes the background transparent
  void LerpCameraToTarget(Place place, Transition transition);  // moves the camera, so that the case appears at this place

  // ---- the case
  void SetCase(const DCase& dCase);             // shows a type of case, with its colours, fasteners, lights and embers
  void SetLevelUpEffectsVisible(bool visible);  // effects for the case that a new garage level awards
  engine::Ref<engine::Transform> CaseTransform() const { return caseTransform; }

  // ---- animations. Starting one ends the previous one without its callbacks.
  void ShowImmediately();  // shows the closed case without an animation
  void DropIn();
  void OpenCase();     // drops in first, if the case isn't there
  void SpitCardOut();  // ejects a card; if one is still coming out, ends that instead
  // The case spins and shrinks on its way. Position and width are fractions of the picture, from its lower left corner.
  void FlyTo(engine::Vector2 position, float width, engine::Callback<> onArrived);
  void Hurry();        // completes the running animation at once, with its callbacks
  void SetCaseIdle();  // stops the running animation without its callbacks, and restores the case's size
  bool IsCaseIdle() const { return isIdle; }

  engine::Callback<> OnCaseCameIn;
  engine::Callback<> OnCaseOpen;
  engine::Callback<> OnSpitCard;  // a card begins to come out
  engine::Callback<> OnFlipCard;  // the card has come out, and can be turned over

  void AtCreation() override;
  void AtDestruction() override;

 private:
  // ---- the picture
  void SetResolution(engine::Vector2 sizeInPixels);  // no-op if unchanged
  void FitCameraTo(float aspectRatio);               // width / height

  // ---- the case
  void SetClips(const std::string& name);  // shows the lid's fasteners with this name
  void SetEmbersColor(std::string_view name);
  void SetLightsVisible(bool visible);
  void SetGlow(float intensity);
  engine::Ref<engine::Tween> TweenGlow(float intensity, float duration);

  // ---- animations
  engine::Ref<engine::Sequence> StartSequence();
  void OnArrived();
  void OnOpened();
  void OnCardEjected();

  engine::Ref<engine::Camera> caseCamera;
  engine::Ref<engine::Transform> caseTransform;
  engine::Ref<engine::Transform> lid;
  engine::Ref<engine::SceneObject> floor;
  engine::Ref<engine::Light> glow;         // light from inside
  engine::Ref<engine::MeshRenderer> beam;  // the visible beam of that light
  engine::Ref<engine::ParticleSystem> embers;
  engine::Ref<engine::ParticleSystem> idleParticles;
  engine::Ref<engine::ParticleSystem> levelUpEffects;
  engine::Ref<engine::Sequence> currentSequence;
  engine::Owned<engine::RenderTexture> renderTexture;
  bool isIdle = true;  // no animation is running
  bool isCardComingOut = false;
  bool isPresent = false;  // the case has dropped in
};
