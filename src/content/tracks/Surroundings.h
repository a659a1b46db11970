#pragma once
#include <optional>
#include "content/tracks/Piece.h"
#include "engine/core/Scene.h"
#include "engine/core/Static.h"
#include "engine/render/Material.h"

class ColorGradeScheme;
namespace KovraEngine {
class TrackManager;
class TrackPiece;
}  // namespace KovraEngine

namespace content {

// Returns an area's colour scheme in the race: the race's own hour and weather if it names one, otherwise the area's usual one.
engine::Ref<ColorGradeScheme> CurrentScheme(Area area);

// Shows the skyline, light, sky and weather of the area in which the camera is. They change inside the tunnels between two areas.
// Has to be on the same object as a LevelController, since it needs the controller's track.
class Surroundings : public engine::Component {
 public:
  // Area of the backdrop that content/race/TrackShowcase.cpp shows instead of the road; none while the road is visible.
  static engine::Static<std::optional<Area>> sceneArea;
  void AtCreation() override;
  void AfterFrame() override;
  void AtDisable() override;

 private:
  // The areas and colours that determine how a place looks. In a transition, those of two areas are mixed.
  struct Atmosphere {
    Area area;
    Area nextArea;
    engine::Ref<ColorGradeScheme> scheme;
    engine::Ref<ColorGradeScheme> nextScheme;
    float progress = 0;  // weight of nextScheme in the mixture, from 0 to 1
    Area VisibleArea() const { return progress > .5f ? nextArea : area; }
    bool operator==(const Atmosphere&) const = default;
  };
  Atmosphere AtmosphereAt(const KovraEngine::TrackPiece& piece, float z) const;
  void OnSchemeChanged(engine::Ref<ColorGradeScheme> scheme);

  // ---- light and sky
  void UpdateLight(const Atmosphere& atmosphere, engine::SceneObject& camera);
  void ApplyLight(const Atmosphere& atmosphere);
  std::optional<Atmosphere> shown;  // the atmosphere that was applied last; none: it has to be applied again in the next frame
  engine::Owned<engine::Material> sky;

  // ---- skyline
  void UpdateSkyline(Area area, const KovraEngine::TrackPiece& piece, engine::Vector3 eye);
  engine::Ref<engine::SceneObject> skyline;
  std::optional<Area> skylineArea;

  // ---- rain and snow
  void UpdateWeather(bool isUnderSky);
  bool isWeatherStopped = false;  // true below ground

  // ---- shops
  void UpdateShops(const KovraEngine::TrackManager& track, float eyeZ);
  float shopLight = 0;  // brightness of the light of shop windows on wet streets, 0 to 1
};

}  // namespace content
