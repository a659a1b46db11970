#include "ui/cases/CaseAnimation.h"
#include "engine/core/Register.h"
#include "engine/render/Quality.h"
#include "engine/storage/Resources.h"
#include "game/race/cameras/NarrowScreenView.h"
#include "toolkit/assets/ResourceDirectory.h"

using namespace engine;

REGISTER(CaseAnimation);

static constexpr float dropHeight = 4;    // m
static constexpr float closedGlow = .6f;  // intensity of the light inside a closed case that is about to open

Ref<CaseAnimation> CaseAnimation::Create() {
  const Ref<CaseAnimation> animation =
      Resources::Load<CaseAnimation>(ResourceDirectory::uiCaseAnimation + "CaseAnimation")->object->Copy()->Get<CaseAnimation>();
  constexpr float distance = 1740;  // distance in m from the origin on each axis, where nothing else is
  animation->object->Transform()->SetPosition(Vector3(distance));
  animation->Reset();  // hides the case until it drops in
  return animation;
}

void CaseAnimation::AtCreation() {  // looks up the parts of its template
  caseCamera = object->Child("Camera")->Get<Camera>();
  floor = object->Child("Floor");
  caseTransform = object->Child("Case")->Transform();
  lid = object->Child("Case/Lid")->Transform();
  glow = object->Child("Case/Glow")->Get<Light>();
  beam = object->Child("Case/Shine")->Get<MeshRenderer>();
  embers = object->Child("Embers")->Get<ParticleSystem>();
  levelUpEffects = object->Child("LevelUpEffects")->Get<ParticleSystem>();
  idleParticles = object->Child("IdleParticles")->Get<ParticleSystem>();
}

void CaseAnimation::AtDestruction() {
  Kill(currentSequence);
  if (caseCamera) caseCamera->target = nullptr;
}

void CaseAnimation::Reset() {
  SetCaseIdle();
  isPresent = false;
  lid->SetLocalEulerAngles({0, 0, 0});
  caseTransform->SetLocalPosition({0, 0, 0});
  caseTransform->SetLocalEulerAngles({0, 0, 0});
  caseTransform->object->SetActive(false);
  SetGlow(0);
  idleParticles->Stop();
  LerpCameraToTarget(Place::Center, Transition::Instant);
  SetLevelUpEffectsVisible(false);
}

// ---- the picture

void CaseAnimation::ShowIn(Ref<RawImage> image) {
  SetResolution(image->rect.Size() * Vector2(image->rect.LossyScale()));
  image->SetTexture(renderTexture.get());
  image->SetColor({1, 1, 1, 1});
}

void CaseAnimation::SetHallVisible(bool visible) {
  floor->SetActive(visible);
  caseCamera->clear = visible ? Camera::Clear::Sky : Camera::Clear::Color;
  caseCamera->background = {0, 0, 0, 0};
}

// Moves the camera aside, so that the case appears at this place.
void CaseAnimation::LerpCameraToTarget(Place place, Transition transition) {
  constexpr float centerX = 0, sideX = 2.35f;  // camera positions in m; the case appears on the other side of the picture
  const Ref<Transform> cameraTransform = caseCamera->object->Transform();
  Tween::KillAll(cameraTransform);
  const float x = place == Place::Side ? sideX : centerX;
  if (transition == Transition::Instant)
    cameraTransform->SetLocalPosition({x, cameraTransform->LocalPosition().y, cameraTransform->LocalPosition().z});
  else Tween::LocalMoveX(cameraTransform, x, .75f)->SetEase(Ease::InExpo)->SetUnscaled();
}

void CaseAnimation::SetResolution(Vector2 sizeInPixels) {
  const int width = std::max(1, int(sizeInPixels.x));
  const int height = std::max(1, int(sizeInPixels.y));
  if (renderTexture && renderTexture->Width() == width && renderTexture->Height() == height) return;
  renderTexture = engine::RenderTexture::Create(width, height, {.samples = std::max(1, Quality().samples)});
  caseCamera->target = renderTexture.get();
  FitCameraTo(float(width) / float(height));
}

// Keeps the width of the case on narrow pictures, and leaves space above it.
void CaseAnimation::FitCameraTo(float aspectRatio) {
  const bool isPortrait = aspectRatio < 1;
  constexpr float portraitView = 46, landscapeView = 30;  // vertical fields of view in degrees
  constexpr float portraitTilt = 9, landscapeTilt = 5;    // degrees by which the camera looks down
  caseCamera->fieldOfView =
      isPortrait ? portraitView : KovraEngine::NarrowScreenFieldOfView(landscapeView, aspectRatio, /*referenceAspect=*/16 / 9.f);
  caseCamera->object->Transform()->SetLocalEulerAngles({isPortrait ? portraitTilt : landscapeTilt, 0, 0});
}

// ---- the case

void CaseAnimation::SetCase(const DCase& dCase) {
  const Ref<Material> body = dCase.GetMaterial(CasePart::Body);
  const Ref<Material> logo = dCase.GetLogoMaterial();
  const Ref<Material> lights = dCase.GetMaterial(CasePart::Lights);
  for (auto& renderer : caseTransform->object->All<MeshRenderer>(Scope::Descendants, Inactive::Include)) {
    const std::string& name = renderer->object->name;  // name of the part in the case's model
    if (name == "Shell") renderer->SetSharedMaterial(body);
    else if (name == "Logo") renderer->SetSharedMaterial(logo);
    else if (name.starts_with("Light") || name == "LogoLight" || name == "Inside") renderer->SetSharedMaterial(lights);
  }

  SetLightsVisible(true);
  SetClips(dCase.GetClipsName());
  SetEmbersColor(dCase.GetEmbersColor());
  constexpr Color white{1, 1, 1, 1};
  glow->color = body ? body->GetColor("_Color").Mix(white, .35f) : white;
}

// Shows one kind of clip, the fastener of the lid. One half of it is on the body, the other on the lid.
void CaseAnimation::SetClips(const std::string& name) {
  for (auto& lowerHalf : caseTransform->object->Child("Clips")->Children())
    lowerHalf->SetActive(lowerHalf->name == name + "_lower");
  for (auto& upperHalf : lid->object->Child("Clips")->Children()) upperHalf->SetActive(upperHalf->name == name + "_upper");
}

void CaseAnimation::SetEmbersColor(std::string_view name) {
  using Tints = std::vector<ParticleSettings::Tint>;  // colours at the beginning and at the end of a particle's life
  static const std::map<std::string_view, Tints> colors{
      {"white", {{0, 0xFFFFFF}, {1, 0xA8C4E0}}},
      {"purple", {{0, 0xF0C8FF}, {1, 0x8A2BE2}}},
      {"gold", {{0, 0xFFF3B0}, {1, 0xFFA800}}},
      {"red", {{0, 0xFFC0A0}, {1, 0xE02020}}},
      {"black", {{0, 0x8C96A2}, {1, 0x1A1E24}}},
      {"orange", {{0, 0xFFE0A0}, {1, 0xFF6A00}}},
  };
  const auto found = colors.find(name);
  const Tints& tints = found != colors.end() ? found->second : colors.at("white");
  embers->settings.tints = tints;
  idleParticles->settings.tints = tints;
}

void CaseAnimation::SetLightsVisible(bool visible) {  // the logo's lights, "LogoLight", stay on
  for (auto& renderer : caseTransform->object->All<MeshRenderer>(Scope::Descendants, Inactive::Include))
    if (renderer->object->name.starts_with("Light")) renderer->object->SetActive(visible);
}

// Sets the brightness of the light inside the case. While it is weak, the beam above the case is hidden.
void CaseAnimation::SetGlow(float intensity) {
  glow->intensity = intensity;
  const float beamStrength = std::max(0.f, intensity - closedGlow);
  beam->object->SetActive(beamStrength > 0);
  PropertyBlock properties;
  properties.SetColor("_Color", glow->color);
  properties.SetFloat("_Strength", beamStrength);
  beam->SetPropertyBlock(properties);
}

Ref<Tween> CaseAnimation::TweenGlow(float intensity, float duration) {
  return Tween::Value<float>(
      glow, [this] { return glow->intensity; }, [this](float to) { SetGlow(to); }, intensity, duration);
}

void CaseAnimation::SetLevelUpEffectsVisible(bool visible) {
  levelUpEffects->object->SetActive(visible);
  if (visible) levelUpEffects->Play();
}

// ---- animations

// Creates a new animation sequence. Ends the running one without its callbacks.
Ref<Sequence> CaseAnimation::StartSequence() {
  Kill(currentSequence);
  isIdle = false;
  isCardComingOut = false;
  currentSequence = Sequence::Create();
  currentSequence->SetUnscaled();
  return currentSequence;
}

void CaseAnimation::ShowImmediately() {
  SetCaseIdle();
  isPresent = true;
  caseTransform->object->SetActive(true);
}

void CaseAnimation::DropIn() {
  constexpr float duration = .65f;  // s
  const Ref<Sequence> sequence = StartSequence();
  isPresent = true;
  caseTransform->object->SetActive(true);
  sequence->Append(Tween::LocalMoveY(caseTransform, dropHeight, duration)->From()->SetEase(Ease::OutBounce));
  sequence->Join(Tween::LocalRotate(caseTransform, {0, -140, 0}, duration)->From()->SetEase(Ease::OutCubic));
  sequence->AppendCallback(To<&CaseAnimation::OnArrived>(this));
}

void CaseAnimation::OnArrived() {
  isIdle = true;
  OnCaseCameIn();
}

void CaseAnimation::FlyTo(Vector2 position, float width, Callback<> onArrived) {
  constexpr float halfWidth = 1.05f, halfHeight = .5f;  // half the size of the case, in m
  constexpr float duration = .7f;                       // s
  // Returns where a point at half of the case's height appears in the picture, and in z its distance from the camera.
  const auto viewportPoint = [this](float xOnCase) {
    return caseCamera->WorldToViewport(caseTransform->TransformPoint({xOnCase, halfHeight, 0}));
  };
  const float currentWidth = std::abs(viewportPoint(halfWidth).x - viewportPoint(-halfWidth).x);
  const float scale = width / currentWidth;

  // The case stays at the same distance from the camera. Its origin is at its lower edge, and the scene is neither rotated nor
  // scaled.
  const Vector3 targetCenter = caseCamera->ViewportToWorld({position.x, position.y, viewportPoint(0).z});
  const Vector3 destination = targetCenter - object->Transform()->Position() - Vector3(0, halfHeight * scale, 0);

  const Ref<Sequence> sequence = StartSequence();
  sequence->Append(Tween::LocalRotate(caseTransform, {0, 360, 0}, duration, RotateMode::FastBeyond360)->SetEase(Ease::InOutQuad));
  sequence->Join(Tween::Scale(caseTransform, scale, duration)->SetEase(Ease::InOutQuad));
  sequence->Join(Tween::LocalMoveX(caseTransform, destination.x, duration)->SetEase(Ease::InOutQuad));
  sequence->Join(Tween::LocalMoveY(caseTransform, destination.y, duration)->SetEase(Ease::InBack));
  sequence->AppendCallback(std::move(onArrived));
}

void CaseAnimation::Hurry() {
  if (currentSequence) currentSequence->CompleteWithCallbacks();
}

void CaseAnimation::OpenCase() {
  constexpr float dropDuration = .55f, shakeDuration = .55f;  // s
  const Ref<Sequence> sequence = StartSequence();
  caseTransform->object->SetActive(true);
  const bool dropsIn = !std::exchange(isPresent, true);
  if (dropsIn) sequence->Append(Tween::LocalMoveY(caseTransform, dropHeight, dropDuration)->From()->SetEase(Ease::OutBounce));

  // The case shakes before it opens.
  sequence->Append(
      Tween::ShakePosition(caseTransform, Vector3(.05f, .02f, .03f), shakeDuration, {.vibrato = 18, .fadeOut = false}));
  sequence->Join(TweenGlow(closedGlow, shakeDuration));

  sequence->Append(Tween::LocalRotate(lid, {108, 0, 0}, .4f)->SetEase(Ease::OutBack));
  sequence->Join(TweenGlow(2.2f, .2f));
  sequence->AppendCallback(To<&CaseAnimation::OnOpened>(this));
}

void CaseAnimation::OnOpened() {
  SetLightsVisible(false);
  embers->Play();
  idleParticles->Play();
  OnCaseOpen();
  SpitCardOut();
}

void CaseAnimation::SpitCardOut() {
  // If a card is coming out, this call only ends that. A card that was requested in this frame doesn't count, since its animation
  // hasn't started: it is simply requested again.
  if (isCardComingOut && currentSequence && currentSequence->HasStarted()) return SetCaseIdle();
  const Ref<Sequence> sequence = StartSequence();
  isCardComingOut = true;
  embers->Play();
  sequence->Append(Tween::PunchScale(caseTransform, {.06f, -.08f, .06f}, .3f, {.vibrato = 6, .elasticity = .6f}));
  sequence->InsertCallback(.08f, To(this, [this] { OnSpitCard(); }));
  sequence->AppendInterval(.25f);
  sequence->AppendCallback(To<&CaseAnimation::OnCardEjected>(this));
}

void CaseAnimation::OnCardEjected() {
  isIdle = true;
  isCardComingOut = false;
  OnFlipCard();
}

void CaseAnimation::SetCaseIdle() {
  Kill(currentSequence);
  isIdle = true;
  isCardComingOut = false;
  caseTransform->SetLocalScale(Vector3(1));
}
