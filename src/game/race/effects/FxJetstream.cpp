#include "game/race/effects/FxJetstream.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/storage/Resources.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/Fader.h"

using engine::Ref, engine::Tween;

REGISTER(FxFuryModeJetstream);
REGISTER(FxSpeedJetstream);

REGISTER(FxJetstreamMeta);

void FxJetstreamMeta::AtCreation() {
  for (auto& child : object->Children()) child->SetActive(false);
}

void FxJetstreamBase::MaterialMap::Declare(engine::Declaration& d) {
  FIELD(SceneObjectName);
  FIELD(Material);
}
void FxJetstreamBase::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_MaterialMaps);
  FIELD(m_FallbackMeshTemplate);
  FIELD(m_ParticleSystem);
}

void FxJetstreamBase::AtCreation() {
  mMeshContainer = engine::SceneObject::Create("MeshContainer", object);
  mMeshContainer->SetActive(false);
  m_ParticleSystem->Stop();
  m_ParticleSystem->Clear();
}
void FxJetstreamBase::AtDestruction() {
  if (mStrengthTween) mStrengthTween->Kill();
}

void FxJetstreamBase::Bind(Ref<KovraEngine::DriftCar> car) {
  mCar = car;
  const Ref<engine::MeshCollider> hull = car->vehicle ? car->vehicle->MeshCollider : nullptr;
  if (!hull || !hull->Mesh()) return;
  const Ref<engine::SceneObject> metaObject = MetaObject(*car);
  object->SetParent(metaObject->Parent(), engine::KeptPose::Local);
  const engine::Transform& metaTransform = *metaObject->Transform();
  object->Transform()->SetLocalPosition(metaTransform.LocalPosition());
  object->Transform()->SetLocalRotation(metaTransform.LocalRotation());
  object->Transform()->SetLocalScale(metaTransform.LocalScale());
  for (const MaterialMap& map : m_MaterialMaps) CreateChildAndAssignMaterial(*metaObject, map);
  SetStrength(mStrength);

  // The particles come from the whole car.
  engine::Transform& particleTransform = *m_ParticleSystem->object->Transform();
  particleTransform.SetLocalPosition(
      hull->object->Transform()->LocalPosition() + hull->Mesh()->bounds.center - metaTransform.LocalPosition());
  particleTransform.SetLocalScale(hull->Mesh()->bounds.Size());
}

Ref<engine::SceneObject> FxJetstreamBase::MetaObject(const KovraEngine::DriftCar& car) const {
  Ref<engine::SceneObject>& metaObject = car.vehicle->JetstreamMetaObject;
  if (metaObject) return metaObject;
  engine::LogInfo("[FxFuryModeJestream] No FxJetstreamMeta object was found for vehicle: " + car.vehicle->object->name);
  metaObject = m_FallbackMeshTemplate->object->Copy(car.object);
  metaObject->Transform()->SetLocalPosition({0, .25f, car.vehicle->MeshCollider->Mesh()->bounds.extents.z - .5f});
  metaObject->SetActive(false);
  return metaObject;
}

void FxJetstreamBase::CreateChildAndAssignMaterial(const engine::SceneObject& metaObject, const MaterialMap& map) {
  const Ref<engine::SceneObject> outline = metaObject.Child(map.SceneObjectName);
  if (!outline) return engine::LogError("[FxJetstreamBase] Meta child not found: " + map.SceneObjectName);
  const Ref<engine::SceneObject> copy = outline->Copy(mMeshContainer);
  copy->SetActive(true);
  if (const auto renderer = copy->Get<engine::MeshRenderer>()) renderer->SetSharedMaterial(map.Material);
}

void FxJetstreamBase::Play() {
  m_ParticleSystem->Play();
  mMeshContainer->SetActive(true);
  FadeStrength({.target = 1, .duration = .2f, .easing = engine::Ease::OutBack});
  if (mCar && mCar->IsPlayer && GameEngine::IsInstantiated() && UI::Fader::IsInstantiated())
    UI::Fader::Instance()->FlashFullWhite(.2f);
}
void FxJetstreamBase::Stop() {
  m_ParticleSystem->Stop();
  FadeStrength({.target = 0, .duration = 1, .easing = engine::Ease::InQuad, .hidesAtEnd = true});
}

void FxJetstreamBase::FadeStrength(const Fade& fade) {
  if (mStrengthTween) mStrengthTween->Kill();
  const std::function<float()> get = [this] { return mStrength; };
  const std::function<void(float)> set = [this](float to) { SetStrength(to); };
  mStrengthTween = Tween::Value<float>(this, get, set, fade.target, fade.duration)->SetEase(fade.easing);
  if (fade.hidesAtEnd) mStrengthTween->OnComplete(To(this, [this] { mMeshContainer->SetActive(false); }));
}

void FxJetstreamBase::SetStrength(float to) {
  static const engine::PropertyId strength = "_Strength";
  mStrength = to;
  engine::PropertyBlock properties;
  properties.SetFloat(strength, to);
  for (auto& renderer : mMeshContainer->All<engine::Renderer>(engine::Scope::Descendants, engine::Inactive::Include))
    renderer->SetPropertyBlock(properties);
}

namespace KovraEngine::Effects {

REGISTER(SpeedJetstream);

Ref<engine::MeshCollider> AddHitBox(DriftCar& car, const char* name, engine::Vector3 scale) {
  const Ref<engine::MeshCollider> hull = car.vehicle ? car.vehicle->MeshCollider : nullptr;
  if (!hull) return nullptr;
  const engine::Transform& hullTransform = *hull->object->Transform();
  const Ref<engine::SceneObject> hitBox = engine::SceneObject::Create(name, hull->object->Parent());
  hitBox->SetActive(false);
  hitBox->layer = hull->object->layer;
  hitBox->Transform()->SetLocalPosition(hullTransform.LocalPosition());
  hitBox->Transform()->SetLocalRotation(hullTransform.LocalRotation());
  hitBox->Transform()->SetLocalScale(hullTransform.LocalScale() * scale);
  const Ref<engine::MeshCollider> collider = hitBox->Add<engine::MeshCollider>();
  collider->SetMaterial(hull->Material());
  collider->SetMesh(hull->Mesh());
  collider->SetConvex(hull->IsConvex());
  return collider;
}

void SpeedJetstream::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_HitBoxScale);
  CALL(OnSpeedJetstreamStarted);
  CALL(OnSpeedJetstreamStopped);
}

void SpeedJetstream::EachFrame() {
  const Ref<DriftCar> car = object->Get<DriftCar>();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const bool shouldStream =
      DriftHandling::ultraSuperHyperBoostForever && car && !car->DidCrash && race && race->EngineState() == ENGINESTATE::running;
  if (shouldStream == isStreaming) return;
  isStreaming = shouldStream;
  if (shouldStream) OnSpeedJetstreamStarted();
  else OnSpeedJetstreamStopped();
}

void SpeedJetstream::SetupFx() {
  const Ref<DriftCar> car = object->Get<DriftCar>();
  if (_speedFx || !car) return;
  _speedCollider = m_HitBoxScale == engine::Vector3One ? nullptr : AddHitBox(*car, "SpeedCollider", m_HitBoxScale);
  const auto effectTemplate = engine::Resources::Load<FxSpeedJetstream>("fx_speedJetstream");
  if (!effectTemplate) return;
  _speedFx = effectTemplate->object->Copy(object)->Get<FxSpeedJetstream>();
  _speedFx->Bind(car);
}
void SpeedJetstream::OnSpeedJetstreamStarted() {
  SetupFx();
  if (_speedFx) _speedFx->Play();
  if (_speedCollider) _speedCollider->object->SetActive(true);
}
void SpeedJetstream::OnSpeedJetstreamStopped() {
  if (_speedFx) _speedFx->Stop();
  if (_speedCollider) _speedCollider->object->SetActive(false);
}

}  // namespace KovraEngine::Effects
