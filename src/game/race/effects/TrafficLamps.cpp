/*
 * Switches the lamp objects in each frame by their distance from the main camera, unless the
 * quality setting has disabled the component at its first frame.
 */
#include "game/race/effects/TrafficLamps.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "game/boot/DQuality.h"
#include "game/profile/UserSettingsData.h"

using engine::Ref;

REGISTER(TrafficLamps);

static constexpr float maxGlareDistance = 350;  // m from the camera

void TrafficLamps::AtFirstFrame() { SetEnabled(UserSettingsData::Quality()->levelQuality != eLevelQuality::Low); }
void TrafficLamps::AfterFrame() {
  const Ref<engine::Camera> camera = engine::Camera::Main();
  const bool shouldShine = camera && engine::Distance(engine::PositionOf(*camera), engine::PositionOf(*this)) < maxGlareDistance;
  // Only the children are switched, so this object can go on checking.
  for (const auto& lamp : object->Children()) lamp->SetActive(shouldShine);
}
