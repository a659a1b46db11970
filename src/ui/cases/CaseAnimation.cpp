#include "ui/cases/CaseAnimation.h"
#include "engine/core/Register.h"
#include "engine/render/Quality.h"
#include "engine/storage/Resources.h"
#include "game/race/cameras/SceneCameras.h"
#include "toolkit/assets/ResourceDirectory.h"

using namespace engine;

REGISTER(CaseAnimation);

static constexpr float closedGlow = .6f;  // of a case that is about to open

Ref<CaseAnimation> CaseAnimation::Create() {
  const Ref<CaseAnimation> made =
      Resources::Load<CaseAnimation>(ResourceDirectory::uiCaseAnimation + "CaseAnimation")->object->Copy()->Get<CaseAnimation>();
  made->object->Transform()->SetPosition({1740, 1740, 1740});
  made->Reset();
  return made;
}

void CaseAnimation::AtCreation() {  // looks up the parts of its template
  caseCamera = object->Child("Camera")->Get<Camera>();
  floor = object->Child("Floor");
  caseTransform = object->Child("Case")->Transform();
  lid = object->Child("Case/Lid")->Transform();
  glow = object->Child("Case/Glow")->Get<Light>();
  shine = object->Child("Case/Shine")->Get<MeshRenderer>();
  embers = object->Child("Embers")->Get<ParticleSystem>();
  levelUpEffects = object->Child("LevelUpEffects")->Get<ParticleSystem>();
  idleParticles = object->Child("IdleParticles")->Get<ParticleSystem>();
}

void CaseAnimation::AtDestruction() {
  Kill(playing);
  if (caseCamera) caseCamera->target = nullptr;
}

// ---- rendering

void CaseAnimation::ShowIn(Ref<RawImage> image) {
  SetResolution(image->rect.Size() * Vector2(image->rect.LossyScale()));
  image->SetTexture(rt.get());
  image->SetColor({1, 1, 1, 1});
}

void CaseAnimation::SetHallVisible(bool visible) {
  floor->SetActive(visible);
  caseCamera->clear = visible ? Camera::Clear::Sky : Camera::Clear::Colour;
  caseCamera->background = {0, 0, 0, 0};
}

void CaseAnimation::LerpCameraToTarget(bool toTarget, bool instant) {
  constexpr float rest = 0, beside = 2.35f;  // m
  const Ref<Transform> eye = caseCamera->object->Transform();
  Tween::KillAll(eye);
  const float x = toTarget ? beside : rest;
  if (instant) eye->SetLocalPosition({x, eye->LocalPosition().y, eye->LocalPosition().z});
  else Tween::LocalMoveX(eye, x, .75f)->SetEase(Ease::InExpo)->SetUnscaled();
}

void CaseAnimation::SetResolution(Vector2 pixels) {
  const int width = std::max(1, int(pixels.x)), height = std::max(1, int(pixels.y));
  if (rt && rt->Width() == width && rt->Height() == height) return;
  rt = engine::RenderTexture::Create(width, height, std::max(1, Quality().samples));
  caseCamera->target = rt.get();
  const bool isUpright = width < height;
  caseCamera->fieldOfView = isUpright
      ? 46
      : KovraEngine::NarrowScreenFieldOfView(30, float(width) / float(height), 16 / 9.f);  // keeps the width of the case
  caseCamera->object->Transform()->SetLocalEulerAngles({isUpright ? 9.f : 5.f, 0, 0});     // leaves space above the case
}

void CaseAnimation::Reset() {
  Kill(playing);
  isIdle = true;
  isThere = false;
  lid->SetLocalEulerAngles({0, 0, 0});
  caseTransform->SetLocalPosition({0, 0, 0});
  caseTransform->SetLocalEulerAngles({0, 0, 0});
  caseTransform->SetLocalScale(Vector3(1));
  caseTransform->object->SetActive(false);
  SetGlow(0);
  idleParticles->Stop();
  LerpCameraToTarget(false, true);
  SetLevelUpEffectsVisible(false);
}

// ---- appearance

void CaseAnimation::SetCase(const DCase& of) {
  const Ref<Material> body = of.GetMaterial(CasePart::Body), logo = of.GetLogoMaterial(), lights = of.GetMaterial(CasePart::Lights);
  for (auto& part : caseTransform->object->All<MeshRenderer>(Reach::Below, true)) {
    const std::string& name = part->object->name;
    if (name == "Shell") part->SetSharedMaterial(body);
    else if (name == "Logo") part->SetSharedMaterial(logo);
    else if (name.starts_with("Light") || name == "LogoLight" || name == "Inside") part->SetSharedMaterial(lights);
  }
  SetLightsVisible(true);
  SetClips(of.GetClipsName());
  SetEmbersColor(of.GetEmbersColor());
  glow->colour = body ? body->GetColour("_Color").Mix({1, 1, 1, 1}, .35f) : Colour{1, 1, 1, 1};
}

// Shows one kind of clip, the fastener of the lid. One half of it is on the body, the other on the lid.
void CaseAnimation::SetClips(const std::string& name) {
  for (const auto& [container, half] :
      {std::pair(caseTransform->object->Child("Clips"), "_lower"), std::pair(lid->object->Child("Clips"), "_upper")})
    for (auto& clip : container->Children()) clip->SetActive(clip->name == name + half);
}

void CaseAnimation::SetEmbersColor(std::string_view name) {
  using Tints = std::vector<ParticleSettings::Tint>;
  static const std::map<std::string_view, Tints> colours{{"white", {{0, 0xFFFFFF}, {1, 0xA8C4E0}}},
      {"purple", {{0, 0xF0C8FF}, {1, 0x8A2BE2}}}, {"gold", {{0, 0xFFF3B0}, {1, 0xFFA800}}}, {"red", {{0, 0xFFC0A0}, {1, 0xE02020}}},
      {"black", {{0, 0x8C96A2}, {1, 0x1A1E24}}}, {"orange", {{0, 0xFFE0A0}, {1, 0xFF6A00}}}};
  const auto found = colours.find(name);
  embers->settings.tints = idleParticles->settings.tints = found != colours.end() ? found->second : colours.at("white");
}

void CaseAnimation::SetLightsVisible(bool visible) {  // the logo's lights stay on
  for (auto& part : caseTransform->object->All<MeshRenderer>(Reach::Below, true))
    if (part->object->name.starts_with("Light")) part->object->SetActive(visible);
}

// ---- events

Ref<Sequence> CaseAnimation::Restart() {
  Kill(playing);
  isIdle = false;
  playing = Sequence::Create();
  playing->SetUnscaled();
  return playing;
}

void CaseAnimation::Stand() {
  SetCaseIdle();
  isThere = true;
  caseTransform->object->SetActive(true);
}
void CaseAnimation::DropIn() {
  const Ref<Sequence> all = Restart();
  isThere = true;
  caseTransform->object->SetActive(true);
  all->Append(Tween::LocalMoveY(caseTransform, 4, .65f)->From()->SetEase(Ease::OutBounce));
  all->Join(Tween::LocalRotate(caseTransform, {0, -140, 0}, .65f)->From()->SetEase(Ease::OutCubic));
  all->AppendCallback(To<&CaseAnimation::Arrive>(this));
}
void CaseAnimation::Arrive() {
  isIdle = true;
  OnCaseCameIn();
}

void CaseAnimation::FlyTo(Vector2 place, float width, Callback<> arrived) {
  const auto seen = [this](float x) { return caseCamera->WorldToViewport(caseTransform->TransformPoint({x, .5f, 0})); };
  const Vector3 middle = seen(0), target = caseCamera->ViewportToWorld({place.x, place.y, middle.z});
  const float size = width / std::abs(seen(1.05f).x - seen(-1.05f).x);
  const Vector3 to = target - object->Transform()->Position() - Vector3(0, .5f * size, 0);
  const Ref<Sequence> all = Restart();
  all->Append(Tween::LocalRotate(caseTransform, {0, 360, 0}, .7f, RotateMode::FastBeyond360)->SetEase(Ease::InOutQuad));
  all->Join(Tween::Scale(caseTransform, size, .7f)->SetEase(Ease::InOutQuad));
  all->Join(Tween::LocalMoveX(caseTransform, to.x, .7f)->SetEase(Ease::InOutQuad));
  all->Join(Tween::LocalMoveY(caseTransform, to.y, .7f)->SetEase(Ease::InBack));
  all->AppendCallback(std::move(arrived));
}

void CaseAnimation::Hurry() {
  if (playing) playing->Complete(true);
}

// The lid hides the beam while the light is weak.
void CaseAnimation::SetGlow(float intensity) {
  glow->intensity = intensity;
  const float rising = std::max(0.f, intensity - closedGlow);
  shine->object->SetActive(rising > 0);
  PropertyBlock look;
  look.SetColour("_Color", glow->colour);
  look.SetFloat("_Strength", rising);
  shine->SetPropertyBlock(look);
}
Ref<Tween> CaseAnimation::Shine(float intensity, float duration) {
  return Tween::Value<float>(
      glow, [this] { return glow->intensity; }, [this](float to) { SetGlow(to); }, intensity, duration);
}

void CaseAnimation::OpenCase() {
  const bool comesIn = !std::exchange(isThere, true);
  const Ref<Sequence> all = Restart();
  caseTransform->object->SetActive(true);
  if (comesIn) all->Append(Tween::LocalMoveY(caseTransform, 4, .55f)->From()->SetEase(Ease::OutBounce));
  // Shakes as if something wanted to get out.
  all->Append(Tween::ShakePosition(caseTransform, .55f, Vector3(.05f, .02f, .03f), 18, 90, false, false));
  all->Join(Shine(closedGlow, .55f));
  all->Append(Tween::LocalRotate(lid, {108, 0, 0}, .4f)->SetEase(Ease::OutBack));
  all->Join(Shine(2.2f, .2f));
  all->AppendCallback(To<&CaseAnimation::Opened>(this));
}
void CaseAnimation::Opened() {
  SetLightsVisible(false);
  embers->Play();
  idleParticles->Play();
  OnCaseOpen();
  SpitCardOut();
}

void CaseAnimation::SpitCardOut() {
  // An animation this short is a card that comes out. The case itself opens more slowly.
  if (!isIdle && playing && isThere && playing->HasStarted() && playing->Duration() < .7f) return SetCaseIdle();
  const Ref<Sequence> all = Restart();
  embers->Play();
  all->Append(Tween::PunchScale(caseTransform, {.06f, -.08f, .06f}, .3f, 6, .6f));
  all->InsertCallback(.08f, To(this, [this] { OnSpitCard(); }));
  all->AppendInterval(.25f);
  all->AppendCallback(To<&CaseAnimation::CardIsOut>(this));
}
void CaseAnimation::CardIsOut() {
  isIdle = true;
  OnFlipCard();
}

void CaseAnimation::SetCaseIdle() {
  Kill(playing);
  isIdle = true;
  caseTransform->SetLocalScale(Vector3(1));
}

void CaseAnimation::SetLevelUpEffectsVisible(bool visible) {
  levelUpEffects->object->SetActive(visible);
  if (visible) levelUpEffects->Play();
}
