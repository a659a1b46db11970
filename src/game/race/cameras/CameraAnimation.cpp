#include "game/race/cameras/CameraAnimation.h"
#include "engine/core/Register.h"
#include "game/race/cameras/CarCamera.h"

using engine::Ref, engine::VirtualCamera;

namespace KovraEngine {

REGISTER(CameraAnimation);

// Shows this virtual camera instead of the chase camera. Null: shows the chase camera again.
static void OverrideChaseCamera(Ref<VirtualCamera> camera) {
  const Ref<CarCamera> chaseCamera = CarCamera::OfRace();
  const Ref<engine::CameraBrain> brain = chaseCamera ? chaseCamera->Brain() : nullptr;
  if (brain) brain->SetOverride(camera, /*second=*/nullptr, /*weight=*/0);
}

void CameraAnimation::Play(const engine::Transform& car) {
  animator = object->Get<engine::Animator>();
  if (!animator) return;
  object->Transform()->SetPositionAndRotation(car.Position(), car.Rotation());
  object->SetActive(true);
  animator->Rebind();
  animator->Update(0);  // moves the camera to the start of the animation
  playing = true;
  OverrideChaseCamera(object->Get<VirtualCamera>(engine::Scope::Descendants));
}

void CameraAnimation::Stop() {
  if (!playing) return;
  playing = false;
  OverrideChaseCamera(nullptr);
  object->SetActive(false);
}

}  // namespace KovraEngine
