#include "ui/cases/CaseAnimation.h"
#include "engine/core/Register.h"
#include "engine/render/Quality.h"

using namespace engine;

REGISTER(CaseAnimation);

void CaseAnimation::AtCreation() {                      // of the parts of its template
  caseCamera = object->Child("Camera")->Get<Camera>();
  caseTransform = object->Child("Case")->Transform(), lid = object->Child("Case/Lid")->Transform();
  glow = object->Child("Case/Glow")->Get<Light>();
  embers = object->Child("Embers")->Get<ParticleSystem>(), levelUpEffects = object->Child("LevelUpEffects")->Get<ParticleSystem>();
}

void CaseAnimation::AtDestruction() {
  Kill(playing);
  if (caseCamera) caseCamera->target = nullptr;
}

void CaseAnimation::SetResolution(Vector2 pixels) {
  const int width = std::max(1, int(pixels.x)), height = std::max(1, int(pixels.y));
  if (rt && rt->Width() == width && rt->Height() == height) return;
  rt = engine::RenderTexture::Create(width, height, std::max(1, Quality().samples));
  caseCamera->target = rt.get();
  caseCamera->fieldOfView = width < height ? 46 : 30;  // the case stays as wide
}

// ---- moments

Ref<Sequence> CaseAnimation::Restart() {
  Kill(playing);
  isIdle = false;
  playing = Sequence::Create();
  playing->SetUnscaled();
  return playing;
}

void CaseAnimation::Reset() {
  Kill(playing);
  isIdle = true, isThere = false;
  lid->SetLocalEulerAngles({0, 0, 0}), caseTransform->SetLocalPosition({0, 0, 0}), caseTransform->SetLocalEulerAngles({0, 0, 0});
  caseTransform->object->SetActive(false);
  glow->intensity = 0;
  SetLevelUpEffectsVisible(false);
}

void CaseAnimation::SetCase(const DCase& of) {
  const Ref<Material> body = of.GetMaterial(CasePart::Body), fittings = of.GetLogoMaterial();
  for (auto& part : caseTransform->object->All<MeshRenderer>(Reach::Below, true))
    if (part->object->name != "Inside") part->SetSharedMaterial(part->object->name.starts_with("Shell") ? body : fittings);
  glow->colour = body ? body->GetColour("_Color").Mix({1, 1, 1, 1}, .35f) : Colour{1, 1, 1, 1};
}

void CaseAnimation::DropIn() {
  const Ref<Sequence> all = Restart();
  isThere = true;
  caseTransform->object->SetActive(true);
  all->Append(Tween::LocalMoveY(caseTransform, 4, .65f)->From()->SetEase(Ease::OutBounce));
  all->Join(Tween::LocalRotate(caseTransform, {0, -140, 0}, .65f)->From()->SetEase(Ease::OutCubic));
  all->AppendCallback(To<&CaseAnimation::Arrive>(this));
}
void CaseAnimation::Arrive() { isIdle = true, OnCaseCameIn(); }

Ref<Tween> CaseAnimation::Shine(float intensity, float duration) {
  return Tween::Value<float>(glow, [this] { return glow->intensity; }, [this](float to) { glow->intensity = to; }, intensity, duration);
}

void CaseAnimation::OpenCase() {
  const bool comesIn = !std::exchange(isThere, true);
  const Ref<Sequence> all = Restart();
  caseTransform->object->SetActive(true);
  if (comesIn) all->Append(Tween::LocalMoveY(caseTransform, 4, .55f)->From()->SetEase(Ease::OutBounce));
  all->Append(Tween::ShakePosition(caseTransform, .55f, Vector3(.05f, .02f, .03f), 18, 90, false, false));           // something wants out
  all->Join(Shine(.6f, .55f));
  all->Append(Tween::LocalRotate(lid, {-112, 0, 0}, .4f)->SetEase(Ease::OutBack));
  all->Join(Shine(2.2f, .2f));
  all->AppendCallback(To<&CaseAnimation::Opened>(this));
}
void CaseAnimation::Opened() {
  embers->Play();
  OnCaseOpen();
  SpitCardOut();
}

void CaseAnimation::SpitCardOut() {
  if (!isIdle && playing && isThere && playing->HasStarted() && playing->Duration() < .7f) return SetCaseIdle();
  const Ref<Sequence> all = Restart();
  embers->Play();
  all->Append(Tween::PunchScale(caseTransform, {.06f, -.08f, .06f}, .3f, 6, .6f));
  all->InsertCallback(.08f, {this, [this] { OnSpitCard(); }});
  all->AppendInterval(.25f);
  all->AppendCallback(To<&CaseAnimation::CardIsOut>(this));
}
void CaseAnimation::CardIsOut() { isIdle = true, OnFlipCard(); }

void CaseAnimation::SetCaseIdle() {
  Kill(playing);
  isIdle = true;
  caseTransform->SetLocalScale(Vector3(1));
}

void CaseAnimation::SetLevelUpEffectsVisible(bool visible) {
  levelUpEffects->object->SetActive(visible);
  if (visible) levelUpEffects->Play();
}
