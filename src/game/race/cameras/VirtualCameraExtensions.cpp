/*
 * Both extensions act on a single stage of a virtual camera and return at once for the others. The
 * lens extension rewrites field of view and clip planes after Body; the proxy blends the state
 * after Finalize with that of another camera. Neither keeps results between calls: all of them go
 * into the state passed in.
 */
#include "game/race/cameras/VirtualCameraExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/NarrowScreenView.h"

using engine::CameraStage, engine::CameraState;

namespace KovraEngine {

REGISTER(VirtualCameraLens);
REGISTER(VirtualCameraProxy);

void VirtualCameraLens::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(referenceAspect);

  // ---- not used by the game yet
  FIELD(copyFromCamera);
  FIELD(_camera);
}

// Changes the lens after the first stage. The later stages don't change the lens.
void VirtualCameraLens::AfterStage(engine::VirtualCamera&, CameraStage stage, CameraState& state, float) {
  if (stage != CameraStage::Body) return;
  engine::CameraLens& lens = state.lens;
  if (copyFromCamera) {  // not used by the game yet
    if (_camera) lens = {.fieldOfView = _camera->fieldOfView, .nearPlane = _camera->nearPlane, .farPlane = _camera->farPlane};
    return;
  }

  lens.fieldOfView = UprightScreenFieldOfView(lens.fieldOfView, referenceAspect);
  // Without a configurator the field of view is still adapted, but both planes keep their incoming
  // values.
  if (!DeviceConfigurator::IsInstantiated()) return;
  lens.nearPlane = .6f;
  lens.farPlane = float(DeviceConfigurator::Instance->GetDrawDistance());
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
  const engine::Ref<engine::VirtualCamera> source = Source();
  if (!source || source.Get() == &camera) return;
  // Blended before state is overwritten below, so that the lens share starts from this camera's
  // own lens. With cameraBias 1 and lensBias 0, the pose comes from the source and the lens stays
  // as it was.
  const engine::CameraLens lens = CameraState::Lerp(state, source->State(), lensBias).lens;
  state = CameraState::Lerp(state, source->State(), cameraBias);
  state.lens = lens;
}

engine::Ref<engine::VirtualCamera> VirtualCameraProxy::Source() const {
  if (target == CameraTarget::Custom) return _camera;  // not used by the game yet
  const engine::Ref<CarCamera> chaseCamera = CarCamera::OfRace();
  return chaseCamera ? chaseCamera->vCam() : nullptr;
}

}  // namespace KovraEngine
