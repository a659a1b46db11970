// What the game holds on to while somebody plays on.
#include <malloc.h>
#include "engine/core/World.h"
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

// The first races open new parts of home, which take their share. Without a display: pictures aren't counted.
TEST(Memory, OfRacesAndScreensThatAreGoneIsGivenBack) {
  constexpr int first = 4, last = 20;
  constexpr double most = 70;                          // MB more
  constexpr size_t mostKept = 15;                      // objects that are gone, but kept for a callback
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
  EXPECT_LT(after - before, most) << "from " << before << " MB";
  EXPECT_LT(engine::world.kept.size(), mostKept);
}

}  // namespace
