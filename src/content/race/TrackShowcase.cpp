// The scene that can precede a race: a view of the track, through which the player's car drives.
#include "content/race/SceneParts.h"
#include "content/tracks/AreaInfo.h"
#include "content/tracks/Surroundings.h"
#include "engine/core/Register.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/cinematics/VehicleAnimationSwapper.h"
#include "game/race/session/intros/TrackShowcaseRaceIntro.h"

using KovraEngine::TrackShowcaseRaceIntro;

namespace content {

namespace {
// While this backdrop is visible, the race's own sun and sky show its area.
class ShowcaseBackdrop : public Backdrop {
 public:
  void AtEnable() override { Surroundings::sceneArea = AreaOf(biome); }
  void AtDisable() override { Surroundings::sceneArea.reset(); }
};
REGISTER(ShowcaseBackdrop);
}  // namespace

static Owned<SceneObject> MakeTrackShowcase(const std::string& path) {
  const std::optional<BIOME> biome = BiomeIn(path);
  if (!biome) return nullptr;
  Owned<SceneObject> root = SceneObject::CreateTemplate(BaseName(path));
  const Ref<KovraEngine::VehicleAnimationSwapper> swapper = AddCarAndCamera(*root, "trackShowcase");
  SceneObject::Create("Road", root.get())->Add<ShowcaseBackdrop>()->biome = *biome;
  const Ref<TrackShowcaseRaceIntro> showcase = root->Add<TrackShowcaseRaceIntro>();
  showcase->m_VehicleSwapper = swapper;
  showcase->m_CameraRig = root->Child("Camera")->Transform();
  return root;
}

static const ResourceMaker trackShowcases("TrackShowcase/TrackShowcase_*", &MakeTrackShowcase);

}  // namespace content
