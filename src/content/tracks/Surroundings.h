#pragma once
#include <optional>
#include "content/tracks/TrackMaker.h"
#include "engine/core/Scene.h"
#include "engine/core/Static.h"
#include "engine/render/Material.h"

class ColorGradeScheme;
namespace KovraEngine {
class TrackPiece;
}

namespace content {

// What a race looks like there: its own hour and weather if it names one, else the place's usual one.
engine::Ref<ColorGradeScheme> SchemeIn(Area area);

// Far hills and towers round the camera, and the light and air of the place where it is. A race has one hour and weather
// everywhere, or each place its usual one; under a roof there is neither. All change inside the tunnels between two places.
class Surroundings : public engine::Component {
 public:
  static engine::Static<std::optional<Area>> ofScene;  // that is shown now, apart from the road: its light and air instead
  void AtCreation() override;
  void AfterFrame() override;
  void AtDisable() override;

 private:
  struct Look {
    Area area, next;
    engine::Ref<ColorGradeScheme> from, to;
    float share = 0;  // of the second one
    bool operator==(const Look&) const = default;
  };
  Look LookAt(const KovraEngine::TrackPiece& piece, float z) const;
  void Show(const Look& look);
  void LetItFall(bool fall);
  void OnSchemeChanged(engine::Ref<ColorGradeScheme> scheme);
  void ShowSkyline(Area area);
  void ShowShops(const Look& look);

  Look shown{};
  bool isOpen = true;  // rain and snow can fall
  engine::Owned<engine::Material> sky;
  Area skylineOf = Area::Count;
  float shops = 0;  // how much of their light the road shows
  engine::Ref<engine::SceneObject> skyline;
};

}  // namespace content
