#include "game/race/cameras/VirtualCameraExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/SceneCameras.h"
#include "toolkit/framework/DeviceScreen.h"

using engine::CameraStage, engine::CameraState;

namespace KovraEngine {

REGISTER(VirtualCameraLens);
REGISTER(VirtualCameraProxy);

void VirtualCameraLens::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(wide);

  // ---- not used by the game yet
  FIELD(copyFromCamera);
  FIELD(_camera);
}

void VirtualCameraLens::AfterStage(engine::VirtualCamera&, CameraStage stage, CameraState& state, float) {
  if (copyFromCamera) {  // not used by the game yet
    if (_camera) state.lens = {_camera->fieldOfView, _camera->nearPlane, _camera->farPlane};
    return;
  }
  const Kovra::ScreenDimensions screen = Kovra::ScreenDimensions::Current();
  if (stage == CameraStage::Body && screen.IsPortrait())  // runs in only one stage, since it widens the current field of view
    state.lens.fieldOfView = NarrowScreenFieldOfView(state.lens.fieldOfView, screen.AspectRatio(), wide);
  if (!DeviceConfigurator::IsInstantiated()) return;
  constexpr float nearPlane = .6f;  // m
  state.lens.nearPlane = nearPlane;
  state.lens.farPlane = float(DeviceConfigurator::Instance->GetDrawDistance());
}

void VirtualCameraProxy::Declare(engine::Declaration& d) {
  Component::Declare(d);

  // ---- not used by the game yet
  FIELD(target);
  FIELD(_camera);
  FIELD(cameraBias);
  FIELD(lensBias);
}

void VirtualCameraProxy::AfterStage(engine::VirtualCamera& camera, CameraStage stage, CameraState& state, float) {
  if (stage != CameraStage::Finalize) return;
  const engine::Ref<CarCamera> chaseCamera = CarCamera::OfRace();
  const engine::Ref<engine::VirtualCamera> gameCamera = chaseCamera ? chaseCamera->vCam() : nullptr;
  const engine::Ref<engine::VirtualCamera> source = target == CameraTarget::GameCamera ? gameCamera : _camera;
  if (!source || source.Get() == &camera) return;
  const engine::CameraLens lens = CameraState::Lerp(state, source->State(), lensBias).lens;
  state = CameraState::Lerp(state, source->State(), cameraBias);
  state.lens = lens;
}

}  // namespace KovraEngine
