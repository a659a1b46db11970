// What the game holds on to while somebody plays on.
#include <malloc.h>
#include "engine/core/World.h"
#include "engine/interface/Template.h"
#include "race/session/RaceLoader.h"
#include "tests/game/NewPlayer.h"
#include "ui/framework/UIScreenManager.h"

using namespace engine;

namespace {

double Megabytes() {
  const auto all = mallinfo2();
  return double(all.uordblks + all.hblkhd) / 1e6;
}

struct RaceCounter : Component {
  int races = 0;
  void Count(Row<DRace>) { ++races; }
};

// Without a display: pictures on the card aren't counted.
TEST(Memory, OfRacesAndScreensThatAreGoneIsGivenBack) {
  constexpr int first = 2, last = 20;
  constexpr double most = 20;                          // MB more
  Templates::Prepare();                                // as the game does
  NewPlayer player(1280, 720, "en_GB");
  player.Launch();
  const Ref<RaceCounter> counter = SceneObject::Create("counter")->Add<RaceCounter>();
  counter->object->KeepAcrossScenes();
  bool isCounting = false;
  double before = 0, after = 0;
  EXPECT_TRUE(player.PlayUntil([&] {
    if (!isCounting && RaceLoader::IsInstantiated()) RaceLoader::Instance()->RaceUnloaded.Add<&RaceCounter::Count>(counter.Get()), isCounting = true;
    const bool isHome = UIScreenManager::CurrentScreen() == UIScreenType::Home && !UIScreenManager::Transitioning();
    if (isHome && counter->races >= first && before == 0) before = Megabytes();
    if (isHome && counter->races >= last) after = Megabytes();
    return after > 0;
  })) << player.Sees();
  world::Play(2);                                      // countdowns see three times a second who is gone
  EXPECT_LT(after - before, most) << "from " << before << " MB";
  for (const Object* gone : engine::world.kept) {              // for a callback that nobody will call
    const auto* whole = dynamic_cast<const SceneObject*>(gone);
    ADD_FAILURE() << ClassName(typeid(*gone)) << " " << (whole ? whole->name : "") << " is gone, but stays in memory";
  }
}

}  // namespace
