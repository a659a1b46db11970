#include "ui/versus/VersusEnvironmentCarSetup.h"
#include "engine/animation/Animator.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/audio/AudioManager.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleReflection.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder;

REGISTER(VersusEnvironmentCarSetup);

void VersusEnvironmentCarSetup::Declare(Declaration& d) {
  Component::Declare(d);
  CALL(PlayAudioEvent);
}

Routine VersusEnvironmentCarSetup::BindAsync(std::string descriptor, Ref<Camera> camera) {
  DestroyVehicle();
  const VehicleBuilder::Task task = VehicleBuilder::BuildAsync(descriptor);
  mTask = task;
  co_await task;
  if (IsDestroyed() || task->IsCancelled()) co_return;
  if (!task->IsSuccess()) co_return LogError("VersusEnvironmentCarSetup: failed to build " + descriptor);
  mVehicle = task->Vehicle();
  mVehicle->object->SetParent(object->Child("Car"), KeptPose::Local);
  mVehicle->SetLightsCamera(camera);
  mVehicle->SetLightsEnabled(true);
  mVehicle->CreateReflection();
  PlaceVehicle();
}

// Destroys the car. If it is still being built, cancels that.
void VersusEnvironmentCarSetup::ReleaseVehicle() {
  const VehicleBuilder::Task task = std::exchange(mTask, nullptr);
  if (!task) return;
  task->Cancel();
  if (task->Vehicle()) task->Vehicle()->object->Destroy();
}
void VersusEnvironmentCarSetup::DestroyVehicle() {
  isRevealed = false;  // the next car drives in, even if rotating the device has moved the old car to its final place
  ReleaseVehicle();
  object->Get<Animator>()->Rebind();  // returns to the start of the drive-in
}

void VersusEnvironmentCarSetup::PlaceVehicle() {
  if (!mVehicle) return;
  const float backwardOffset = isPortrait ? OFFSET + mVehicle->CarData->versusOffset : 0;  // m
  mVehicle->object->Transform()->SetLocalPosition(mVehicle->CenterOffset() - Vector3(0, 0, backwardOffset));
  // In portrait, the opponents' cars are one above the other: only the lowest one stands on the reflecting floor.
  const bool standsOnFloor = object->Transform()->LocalPosition().y < .1f;  // m
  if (mVehicle->Reflection) mVehicle->Reflection->object->SetActive(standsOnFloor);
}

void VersusEnvironmentCarSetup::SetPose(Ref<Transform> pose, bool toPortrait) {
  isPortrait = toPortrait;
  object->Transform()->SetLocalPosition(pose->LocalPosition());
  object->Transform()->SetLocalRotation(pose->LocalRotation());
  PlaceVehicle();
}

// Returns a state of the animator in assets/animators/, which is also the name of the trigger that leads to it.
static const char* RevealAnimation(bool isPortrait) { return isPortrait ? "Reveal" : "RevealLandscape"; }

void VersusEnvironmentCarSetup::PlayReveal(bool toPortrait) {
  if (isRevealed) return;
  isRevealed = true;
  object->Get<Animator>()->SetTrigger(RevealAnimation(toPortrait));
}
void VersusEnvironmentCarSetup::ResetPosition(bool toPortrait) {
  isRevealed = true;  // the car must not drive in again
  object->Get<Animator>()->Play(RevealAnimation(toPortrait), /*normalizedTime=*/1);
  object->Get<Animator>()->Update(0);  // applies the pose at once
}

void VersusEnvironmentCarSetup::PlayAudioEvent(const std::string& eventName) {
  if (!eventName.empty()) KovraAudio::AudioManager::Play(eventName, object);
}
