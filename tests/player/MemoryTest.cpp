// What the game holds on to while somebody plays on.
#include <iostream>
#include "engine/core/World.h"
#include "engine/interface/Template.h"
#include "engine/render/Display.h"
#include "engine/render/EarlyShaders.h"
#include "game/race/session/RaceLoader.h"
#include "tests/player/MegabytesInUse.h"
#include "tests/player/NewPlayer.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace {

struct RaceCounter : Component {
  int races = 0;
  void Count(Row<DRace>) { ++races; }
};

// With an error for what more than most megabytes were added, from the second race to the twentieth.
void RaceOn(double most) {
  constexpr int first = 2, last = 20;
  Templates::Prepare();  // as the game does
  NewPlayer player(640, 360, "en_GB");
  player.Launch();
  const Ref<RaceCounter> counter = SceneObject::Create("counter")->Add<RaceCounter>();
  counter->object->KeepAcrossScenes();
  bool isCounting = false;
  std::map<int, double> held;  // by race
  EXPECT_TRUE(player.PlayUntil([&] {
    if (!isCounting && RaceLoader::IsInstantiated()) {
      RaceLoader::Instance()->RaceUnloaded.Add<&RaceCounter::Count>(counter.Get());
      isCounting = true;
    }
    const bool isHome = UIScreenManager::CurrentScreen() == UIScreenType::Home && !UIScreenManager::Transitioning();
    if (isHome && held.try_emplace(counter->races, MegabytesInUse()).second)
      std::cout << "after " << counter->races << " races: " << int(MegabytesInUse()) << " MB" << std::endl;
    return isHome && counter->races >= last;
  })) << player.Sees();
  world::Play(2);  // countdowns see three times a second who is gone
  EXPECT_LT(held.rbegin()->second - held.lower_bound(first)->second, most);
  for (const Object* gone : engine::world.kept) {  // for a callback that nobody will call
    const auto* whole = dynamic_cast<const SceneObject*>(gone);
    ADD_FAILURE() << ClassName(typeid(*gone)) << " " << (whole ? whole->name : "") << " is gone, but stays in memory";
  }
}

TEST(Memory, OfRacesAndScreensThatAreGoneIsGivenBack) { RaceOn(20); }

// Now and then a frame is drawn: pictures, letters, shapes and shaders come into the memory of the card, or of what stands in for it.
struct Glance : Component {
  void AfterFrame() override { Display::SetUnwatched(Clock::frame % 60 > 0); }
};

TEST(Memory, DISABLED_OfWhatWasDrawnIsGivenBack) {
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  Display::Open(Display::Kind::Window);
  EarlyShaders::Begin();
  SceneObject::Create("glance")->Add<Glance>()->object->KeepAcrossScenes();
  RaceOn(45);  // home opens its pictures one by one, and photos of cars fill their 14 MB
  Display::Close();
}

}  // namespace
