// The colour schemes of places, times of day and weather.
#include <gtest/gtest.h>
#include "content/tracks/Scheme.h"
#include "content/tracks/Surroundings.h"
#include "engine/render/Shader.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/track/TrackManager.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

using namespace engine;
using enum COLORGRADE_ENVIRONMENT;

static float FogDensity() { return ShaderGlobals().GetFloat("_FogDensity"); }

TEST(ColorGrade, EveryEnvironmentHasASchemeThatIsAppliedOnce) {
  ColorGradeManager& colors = *ColorGradeManager::Instance();
  int changes = 0;
  const Subscription schemeSubscription = ColorGradeManager::ActiveSchemeChanged.Add([&](ColorGradeManager::Scheme) { ++changes; });
  for (auto& [name, value] : EnumNames<COLORGRADE_ENVIRONMENT>::All()) {
    const auto environment = COLORGRADE_ENVIRONMENT(value);
    if (environment == NONE || environment == MAX) continue;
    changes = 0;
    colors.ApplyScheme(environment);
    colors.ApplyScheme(environment);
    EXPECT_EQ(changes, 1) << name;
    colors.ApplyScheme(environment, {.forceUpdate = true});
    EXPECT_EQ(changes, 2) << name;
    ASSERT_TRUE(colors.LastAppliedScheme()) << name;
    EXPECT_TRUE(colors.LastAppliedScheme()->lightDirection) << name;
    EXPECT_TRUE(colors.LastAppliedScheme()->skyBoxMaterial) << name;
  }
}

TEST(ColorGrade, NoEnvironmentLeavesTheLastSchemeApplied) {
  ColorGradeManager& colors = *ColorGradeManager::Instance();
  colors.ApplyScheme(cgScheme_SITunnel);
  const world::CapturedLog log;
  colors.ApplyScheme(NONE, {.forceUpdate = true});
  EXPECT_TRUE(log.Has("Assignment type is NONE"));
  EXPECT_EQ(ColorGradeManager::CurrentEnvironment(), cgScheme_SITunnel);
}

TEST(ColorGrade, CanBeAppliedAgainAfterItsMemoryWasFreed) {
  ColorGradeManager& colors = *ColorGradeManager::Instance();
  colors.ApplyScheme(cgScheme_garage);
  colors.RemoveGarageScheme();
  EXPECT_FALSE(colors.LastAppliedScheme());
  colors.ApplyScheme(cgScheme_garage);
  EXPECT_TRUE(colors.LastAppliedScheme());
}

TEST(ColorGrade, BlendingNeedsAnAppliedScheme) {
  const float fogBefore = FogDensity();
  ColorGradeManager::Instance()->LerpScheme(cgScheme_LAOvercast, 1);
  EXPECT_EQ(FogDensity(), fogBefore);
}

TEST(ColorGrade, BlendsFromTheSchemeThatWasApplied) {
  ColorGradeManager& colors = *ColorGradeManager::Instance();
  colors.ApplyScheme(cgScheme_LAOvercast, {.forceUpdate = true});
  const float fogInRain = FogDensity();
  colors.ApplyScheme(cgScheme_LA, {.forceUpdate = true});
  const float fogByDay = FogDensity();
  ASSERT_NE(fogByDay, fogInRain);
  for (float share : {0.f, .25f, 1.f, 1.5f}) {
    colors.ApplyScheme(cgScheme_LA, {.forceUpdate = true});
    colors.LerpScheme(cgScheme_LAOvercast, share);
    EXPECT_FLOAT_EQ(FogDensity(), fogByDay + (fogInRain - fogByDay) * share) << share;
    EXPECT_EQ(ColorGradeManager::CurrentEnvironment(), cgScheme_LA);
  }
}

TEST(ColorGrade, CanBeHalvedForComparison) {
  ColorGradeManager& colors = *ColorGradeManager::Instance();
  colors.ApplyScheme(cgScheme_LA, {.forceUpdate = true});
  const float fogByDay = FogDensity();
  colors.ForceUpdateHalfNow(true);
  EXPECT_FLOAT_EQ(FogDensity(), fogByDay / 2);
  colors.ForceUpdateHalfNow(false);
  EXPECT_FLOAT_EQ(FogDensity(), fogByDay);
}

TEST(ColorGrade, ChoosesOnlyWeatherThatThePlaceHas) {
  using Place = DLevel::eEnvironment;
  constexpr int draws = 60;  // enough to draw each colour scheme
  const std::map<Place, std::set<COLORGRADE_ENVIRONMENT>> expected{
      {Place::LosAngeles, {cgScheme_LA, cgScheme_LADusk}},
      {Place::Siberia, {cgScheme_siberiaB, cgScheme_SIOvercast, cgScheme_SIDay}},
      {Place::Cuba, {cgScheme_cuba}},
      {Place::Garage, {NONE}},
  };
  for (const auto& [place, weathers] : expected) {
    std::set<COLORGRADE_ENVIRONMENT> drawn;
    for (int i = 0; i < draws; ++i) drawn.insert(ColorGradeManager::RandomGradingFromEnviro(place));
    EXPECT_EQ(drawn, weathers) << testing::PrintToString(place);
  }
}

TEST(ColorGrade, ChangesMaterialsWithTheGivenValueUntilOneLacksIt) {
  const Owned<Material> matching = Material::Create("Flare");
  const Owned<Material> other = Material::Create("Flare");
  const Owned<Material> withoutProperty = Material::Create("Sky");
  const Owned<Material> last = Material::Create("Flare");
  matching->SetFloat("_Color", 1);
  other->SetFloat("_Color", 2);
  last->SetFloat("_Color", 1);
  ColorGradeManager& colors = *ColorGradeManager::Instance();
  colors.enviroMaterials = {matching.get(), nullptr, other.get(), withoutProperty.get(), last.get()};
  const world::CapturedLog log;
  colors.BatchFloatOnMaterial("_Color", /*val=*/5, /*valueMask=*/1);
  EXPECT_EQ(matching->GetFloat("_Color"), 5);
  EXPECT_EQ(other->GetFloat("_Color"), 2);
  EXPECT_EQ(last->GetFloat("_Color"), 1);  // this material comes after one without this property
  EXPECT_TRUE(log.Has("doesn't have property: _Color"));
  EXPECT_TRUE(log.Has("1 materials were changed. 1 materials were ignored"));
}

TEST(ColorGrade, ARacesOwnWeatherAppliesEverywhereExceptInTunnels) {
  RaceBench bench;
  ColorGradeManager& colors = *ColorGradeManager::Instance();
  bench.race->SetCGEnvironment(cgScheme_LAOvercast);
  const auto river = content::CurrentScheme(content::Area::River);
  EXPECT_NE(river, content::CurrentScheme(content::Area::Quarry))
      << "a race without weather of its own has the same scheme everywhere";
  bench.rules.colorGradeOverride = "cgScheme_LAOvercast";
  EXPECT_EQ(content::CurrentScheme(content::Area::River), colors.ActiveScheme());
  EXPECT_EQ(content::CurrentScheme(content::Area::Quarry), colors.ActiveScheme());
  EXPECT_NE(content::CurrentScheme(content::Area::Tunnel), colors.ActiveScheme());
}

TEST(ColorGrade, ARacesLookDependsOnItsSeed) {
  RaceBench bench;
  bench.level->trackManager = bench.level->object->Add<KovraEngine::TrackManager>();
  const auto lookOf = [&](int seed, content::Area area) {
    bench.level->trackManager->SetSeed(seed);
    return content::CurrentScheme(area);
  };
  using enum content::Area;
  const auto first = lookOf(1001, River), second = lookOf(1002, River);  // two seeds with different looks
  EXPECT_NE(first, second);
  EXPECT_NE(first->lightDirection->Forward(), second->lightDirection->Forward());
  EXPECT_EQ(first, lookOf(1001, River));
  EXPECT_EQ(lookOf(1001, Tunnel), lookOf(1002, Tunnel));  // tunnels have no sky
  constexpr int noSeed = -1;
  EXPECT_EQ(lookOf(noSeed, River), content::UsualScheme(River));
}
