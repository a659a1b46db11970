/*
 * Surrounds a car with glowing copies of its outline's parts and with particles, and fades that
 * glow in and out. Bind takes over the outline's pose and fills mMeshContainer with the copies, so
 * it has to come before Play. Play and Stop then switch the particles and start a tween of
 * mStrength, which SetStrength passes on to the renderers of the copies. The container's active
 * state is what IsVisible reports, so a glow that is still fading out counts as visible.
 */
#include "game/race/effects/FxJetstream.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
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
  m_ParticleSystem->Stop();  // the template may play at once
  m_ParticleSystem->Clear();
}
void FxJetstreamBase::AtDestruction() {
  // The tween's getter and setter hold a plain this pointer, so it must not outlive the component.
  if (mStrengthTween) mStrengthTween->Kill();
}

// Puts this object in the place of the car's outline, and adds a glowing copy of each part of the outline.
void FxJetstreamBase::Bind(Ref<KovraEngine::DriftCar> car) {
  mCar = car;
  const Ref<engine::MeshCollider> hull = car->vehicle ? car->vehicle->MeshCollider : nullptr;
  if (!hull || !hull->Mesh()) return;  // the particles then stay at their usual place
  const Ref<engine::SceneObject> outline = EnsureOutline(*car);
  // This object becomes a sibling of the outline and not its child, since a fallback outline is
  // inactive and would hide its children.
  object->SetParent(outline->Parent(), engine::KeptPose::Local);
  const engine::Transform& outlineTransform = *outline->Transform();
  object->Transform()->SetLocalPosition(outlineTransform.LocalPosition());
  object->Transform()->SetLocalRotation(outlineTransform.LocalRotation());
  object->Transform()->SetLocalScale(outlineTransform.LocalScale());

  for (const MaterialMap& map : m_MaterialMaps) CreateChildAndAssignMaterial(*outline, map);
  // The new copies have no property block yet, so they get the current strength here, which is 0
  // before the first Play.
  SetStrength(mStrength);

  // The particles come from the whole hull. Their position is relative to this object, which has taken the outline's place.
  engine::Transform& particleTransform = *m_ParticleSystem->object->Transform();
  // Both local positions are subtracted as if they shared one space, without regard to rotation or
  // scale. With the hull at z = 0, its centre at .1 and the outline at 1.7, the particles go to z
  // = -1.6.
  const engine::Vector3 hullCenter = hull->object->Transform()->LocalPosition() + hull->Mesh()->bounds.center;
  particleTransform.SetLocalPosition(hullCenter - outlineTransform.LocalPosition());
  particleTransform.SetLocalScale(hull->Mesh()->bounds.Size());
}

Ref<engine::SceneObject> FxJetstreamBase::EnsureOutline(const KovraEngine::DriftCar& car) {
  // A reference, so the fallback assigned below is stored in the vehicle, and the next call for
  // this car finds it instead of making another.
  Ref<engine::SceneObject>& outline = car.vehicle->JetstreamMetaObject;
  if (outline) return outline;
  engine::LogInfo("[FxFuryModeJestream] No FxJetstreamMeta object was found for vehicle: " + car.vehicle->object->name);
  outline = m_FallbackMeshTemplate->object->Copy(car.object);
  constexpr float height = .25f;         // m above the road
  constexpr float distanceToNose = .5f;  // m
  // For a hull 4.4 m long, this is 2.2, which puts the outline 1.7 m ahead of the car's origin.
  const float halfLength = car.vehicle->MeshCollider->Mesh()->bounds.extents.z;
  outline->Transform()->SetLocalPosition({0, height, halfLength - distanceToNose});
  outline->SetActive(false);
  return outline;
}

void FxJetstreamBase::CreateChildAndAssignMaterial(const engine::SceneObject& outline, const MaterialMap& map) {
  const Ref<engine::SceneObject> part = outline.Child(map.SceneObjectName);
  // A missing part is skipped, and Bind goes on with the other entries.
  if (!part) return engine::LogError("[FxJetstreamBase] Meta child not found: " + map.SceneObjectName);
  const Ref<engine::SceneObject> copy = part->Copy(mMeshContainer);
  // FxJetstreamMeta has switched off the original part, so its copy needs switching on; from then
  // on, the container decides whether it shows.
  copy->SetActive(true);
  if (const auto renderer = copy->Get<engine::MeshRenderer>()) renderer->SetSharedMaterial(map.Material);
}

void FxJetstreamBase::Play() {
  constexpr float fadeInTime = .2f;  // s, also of the flash on the player's screen
  m_ParticleSystem->Play();
  mMeshContainer->SetActive(true);
  FadeStrength({.target = 1, .duration = fadeInTime, .easing = engine::Ease::OutBack});
  if (mCar && mCar->IsPlayer && GameEngine::IsInstantiated() && UI::Fader::IsInstantiated())
    UI::Fader::Instance()->FlashFullWhite(fadeInTime);
}
void FxJetstreamBase::Stop() {
  m_ParticleSystem->Stop();
  FadeStrength({.target = 0, .duration = 1, .easing = engine::Ease::InQuad, .hidesAtEnd = true});
}

void FxJetstreamBase::FadeStrength(const Fade& fade) {
  // Two tweens would otherwise compete for mStrength, and the end of an earlier Stop could hide
  // the container after a new Play.
  if (mStrengthTween) mStrengthTween->Kill();
  const std::function<float()> get = [this] { return mStrength; };
  const std::function<void(float)> set = [this](float to) { SetStrength(to); };
  // The fade starts from the current strength: Play half a second after Stop continues from 1 - .5
  // * .5 = .75, without a jump.
  mStrengthTween = Tween::Value<float>(this, get, set, fade.target, fade.duration)->SetEase(fade.easing);
  if (fade.hidesAtEnd) mStrengthTween->OnComplete(To(this, [this] { mMeshContainer->SetActive(false); }));
}

void FxJetstreamBase::SetStrength(float to) {
  static const engine::PropertyId strength = "_Strength";
  mStrength = to;
  engine::PropertyBlock properties;
  properties.SetFloat(strength, to);
  // Bind calls this while the container may still be inactive, so inactive renderers must be
  // included. The property block leaves the shared material itself unchanged.
  for (auto& renderer : mMeshContainer->All<engine::Renderer>(engine::Scope::Descendants, engine::Inactive::Include))
    renderer->SetPropertyBlock(properties);
}
