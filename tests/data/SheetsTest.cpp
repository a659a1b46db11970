#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "game/data/sheets/cars/PartTypes.h"
#include "game/data/sheets/cars/Settings.h"
#include "game/data/sheets/cars/tyre.h"
#include "game/data/sheets/common/DeviceQuality.h"
#include "game/data/sheets/common/Quality.h"
#include "game/data/sheets/common/ServerCalls.h"

using testing::ElementsAre;

TEST(Sheets, RowsAreFoundBySlotIdAndAccessor) {
  auto& types = Data_Cars::PartTypes();
  ASSERT_EQ(types.Length(), int(DPart::ePartType::MAX));
  constexpr int slot = int(DPart::ePartType::Rim);  // the sheet has a row for each type, in that order
  EXPECT_EQ(types.Item("Rim"), types.Item(slot));
  EXPECT_EQ(types.Rim(), types.Item(slot));
  EXPECT_FALSE(types.Item("rim"));
  EXPECT_THROW(types.Item(types.Length()), std::out_of_range);
  EXPECT_EQ(Data_Common::DeviceQuality().iPhone103()->id, "iPhone10,3") << "names in C++ can't contain a comma";
}

TEST(Sheets, CellsBecomeValuesOfTheirColumnsType) {
  EXPECT_EQ(Data_Cars::PartTypes().Wing()->de, "Spoiler");
  EXPECT_EQ(Data_Cars::tyre().tyre03()->partType, DPart::ePartType::Tyre);
  EXPECT_EQ(Data_Cars::Settings().Globals()->paidBodykitCosts, (std::vector{10, 20, 30, 30, 30}));
}

// The settings screen composes the id of a quality from its tier and its resolution.
TEST(Sheets, EveryQualityTierHasThreeResolutions) {
  struct {
    const char* suffix;
    float scale;
  } resolutions[] = {{"", 1}, {"_75p", 0.75f}, {"_50p", 0.5f}};
  for (std::string tier : {"Low", "Medium", "High", "Ultra"})
    for (auto [suffix, scale] : resolutions)
      EXPECT_EQ(Data_Common::Quality().Item(tier + suffix)->resolutionScale, scale) << tier << suffix;
}

TEST(Sheets, ServerCallsNameTheirParameters) {
  auto& calls = Data_Common::ServerCalls();
  EXPECT_THAT(calls.raceStart()->paramters, ElementsAre("raceType", "carID", "raceLevel", "gridSize"));
  EXPECT_THAT(calls.raceStart()->optionalParamters, ElementsAre("skipSteps"));
  EXPECT_EQ(calls.Item("debugSetVersusLeague "), calls.debugSetVersusLeague()) << "its id ends in a blank";
}

TEST(Sheets, AlternativesOfServerCallsExist) {
  auto& calls = Data_Common::ServerCalls();
  for (auto call : calls) EXPECT_TRUE(call->altCallID.empty() || calls.ContainsKey(call->altCallID)) << call->id;
}

// A player doesn't need to know that the recording of a race couldn't be stored.
TEST(Sheets, OnlySavingAGhostMayFailSilently) {
  auto& calls = Data_Common::ServerCalls();
  for (auto call : calls) {
    const bool mayFailSilently = call == calls.raceSaveGhost();
    EXPECT_EQ(call->suppressErrors, mayFailSilently) << call->id;
  }
}
