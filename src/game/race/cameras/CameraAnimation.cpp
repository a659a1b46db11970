#include "game/race/cameras/CameraAnimation.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(CameraAnimation);

void CameraAnimation::Play(const engine::Transform& location) {
  animator = object->Get<engine::Animator>();
  if (!animator) return;
  object->Transform()->SetPositionAndRotation(location.Position(), location.Rotation());
  object->SetActive(true);
  animator->Rebind();
  animator->Update(0);
  playing = true;
  Show(object->Get<engine::VirtualCamera>(engine::Scope::Descendants));
}

void CameraAnimation::Stop() {
  if (!playing) return;
  playing = false;
  Show(nullptr);
  object->SetActive(false);
}

void CameraAnimation::Show(Ref<engine::VirtualCamera> camera) const {
  const Ref<CarCamera> chaseCamera = CarCamera::OfRace();
  const Ref<engine::CameraBrain> brain = chaseCamera ? chaseCamera->Brain() : nullptr;
  if (brain) brain->SetOverride(camera, /*second=*/nullptr, /*weight=*/0);  // the weight is that of the second camera
}

}  // namespace KovraEngine
