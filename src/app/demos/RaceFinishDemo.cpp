// The scene that follows a race: ./play --demo finish:Lost@Siberia_Snow
#include "app/demos/Demo.h"
#include "engine/input/Input.h"
#include "engine/storage/Resources.h"
#include "game/race/cinematics/RaceFinishAnimation.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/vehicle/assembly/VehicleBuilder.h"

using namespace engine;
using KovraEngine::RaceFinishAnimation, KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder;

namespace {

// Plays the animation; Space or a click repeats it.
class TestRaceFinish : public Component {
 public:
  Ref<RaceFinishAnimation> finish;
  Ref<Vehicle> vehicle;

  void AtFirstFrame() override { Play(); }
  void EachFrame() override {
    if (!Input::IsPressed(Key::Space) && !Input::IsMousePressed()) return;
    StopRoutines();
    Play();
  }

 private:
  void Play() { StartRoutine(finish->SetupAndPlay(vehicle)); }
};

PictureAfter Begin(const std::string& choice) {
  const auto [outcome, location] = SplitChoice(choice, "Win", "LA_River");
  const Ref<SceneObject> backdrop = Resources::Load<SceneObject>("RaceFinish/RaceFinishBackdrop_" + location);
  const Ref<SceneObject> animation = Resources::Load<SceneObject>("RaceFinish/RaceFinishAnimation_Race" + outcome);
  if (!backdrop) throw std::invalid_argument("unknown place: " + location);
  if (!animation) throw std::invalid_argument("unknown outcome: " + outcome);

  backdrop->Copy();
  // Makes the backdrop apply the colours of its own location. The scheme only determines the weather.
  ColorGradeManager::Instance()->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_LA, {.forceUpdate = true});

  const Ref<TestRaceFinish> tester = SceneObject::Create("tester")->Add<TestRaceFinish>();
  tester->finish = animation->Copy()->Get<RaceFinishAnimation>();
  // Built as an opponent, like the car in the game's cinematics, since nobody drives it.
  tester->vehicle = VehicleBuilder::Build("Car=skylineR34", {.Purpose = DPurpose::ePurpose::opponent});
  return PictureAfter{3};
}

const Demo demo("finish", "the end of a race, which Space repeats; finish:Lost@Siberia_Snow chooses outcome and place", &Begin);

}  // namespace
