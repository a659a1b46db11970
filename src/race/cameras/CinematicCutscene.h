#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Event.h"
#include "engine/core/Scene.h"
#include "engine/core/Static.h"

namespace KovraEngine {

ENUM(cinematicOverlayRequestType, elSegundoIntroTitle, closeOverlays, tapToDrop)

// A scene played around a race.
class CinematicCutscene : public engine::Component {
 public:
  static inline engine::Static<engine::Event<cinematicOverlayRequestType>> CinematicOverlayRequest;
  static inline engine::Static<engine::Event<float>> CloseCinematicOverlays;           // s of real time, until they go
};

}  // namespace KovraEngine
