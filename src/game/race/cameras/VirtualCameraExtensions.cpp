#include "game/race/cameras/VirtualCameraExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/SceneCameras.h"
#include "game/race/session/GameEngine.h"
#include "toolkit/framework/DeviceScreen.h"

using engine::CameraStage, engine::CameraState;

namespace KovraEngine {

REGISTER(VirtualCameraLens);
REGISTER(VirtualCameraProxy);
REGISTER(CameraNoiseObject);

void VirtualCameraLens::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(copyFromCamera);
  FIELD(_camera);
  FIELD(wide);
}

void VirtualCameraLens::AfterStage(engine::VirtualCamera&, CameraStage stage, CameraState& state, float) {
  if (copyFromCamera) {
    if (_camera) state.lens = {_camera->fieldOfView, _camera->nearPlane, _camera->farPlane};
    return;
  }
  const Kovra::ScreenDimensions screen = Kovra::ScreenDimensions::Current();
  if (stage == CameraStage::Body && screen.IsPortrait())
    state.lens.fieldOfView = NarrowScreenFieldOfView(state.lens.fieldOfView, screen.AspectRatio(), wide);
  if (!initialized) {
    if (!DeviceConfigurator::IsInstantiated()) return;
    farClip = float(DeviceConfigurator::Instance->GetDrawDistance());
    nearClip = .6f;
    initialized = true;
  }
  state.lens.nearPlane = nearClip;
  state.lens.farPlane = farClip;
}

void VirtualCameraProxy::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(target);
  FIELD(_camera);
  FIELD(cameraBias);
  FIELD(lensBias);
}

void VirtualCameraProxy::AfterStage(engine::VirtualCamera& camera, CameraStage stage, CameraState& state, float) {
  if (stage != CameraStage::Finalize) return;
  engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  engine::Ref<engine::VirtualCamera> source = _camera;
  if (target == CameraTarget::GameCamera) source = race && race->Camera() ? race->Camera()->vCam() : nullptr;
  if (!source || source.Get() == &camera) return;
  const engine::CameraLens lens = CameraState::Lerp(state, source->State(), lensBias).lens;
  state = CameraState::Lerp(state, source->State(), cameraBias);
  state.lens = lens;
}

void CameraNoiseObject::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(additivePosition);
  FIELD(additiveRotation);
}

void CameraNoiseObject::EachFrame() {
  engine::Transform& transform = *object->Transform();
  if (!additivePosition) transform.SetPosition(transform.Position() - position);
  if (!additiveRotation) transform.SetRotation(transform.Rotation() * engine::Inverse(rotation));
  time += engine::Clock::delta;
  position = transform.Rotation() * engine::NoiseProfile::Handheld().PositionAt(time);
  rotation = engine::Euler(engine::NoiseProfile::Handheld().RotationAt(time));
  transform.SetPositionAndRotation(transform.Position() + position, transform.Rotation() * rotation);
}

}  // namespace KovraEngine
