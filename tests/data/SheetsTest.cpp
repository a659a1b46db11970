/*
 * Checks the compiled rows of several sheets: how they are found, how their cells are typed and
 * whether rows that depend on each other agree. Lookups by index, by id and by accessor have to
 * lead to the same row object. The later tests go through whole sheets to check rules that other
 * code relies on, so they can fail after a change of data alone.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "game/data/sheets/cars/PartTypes.h"
#include "game/data/sheets/cars/Settings.h"
#include "game/data/sheets/cars/tyre.h"
#include "game/data/sheets/common/DeviceQuality.h"
#include "game/data/sheets/common/Quality.h"
#include "game/data/sheets/common/ServerCalls.h"

using testing::ElementsAre;

TEST(Sheets, RowsAreFoundByIndexIdAndAccessor) {
  auto& types = Data_Cars::PartTypes();
  ASSERT_EQ(types.Length(), int(DPart::ePartType::MAX));
  constexpr int index = int(DPart::ePartType::Rim);  // the sheet has a row for each type, in that order
  EXPECT_EQ(types.Item(index)->id, "Rim");
  EXPECT_EQ(types.Item("Rim"), types.Item(index));
  EXPECT_EQ(types.Rim(), types.Item(index));
}

TEST(Sheets, AccessorsLeaveOutCharactersThatNamesInCppCannotHave) {
  EXPECT_EQ(Data_Common::DeviceQuality().iPhone103()->id, "iPhone10,3");
  // This id ends with a blank, which is easily overlooked. The row keeps it, although the
  // accessor's name can't.
  EXPECT_EQ(Data_Common::ServerCalls().debugSetVersusLeague()->id, "debugSetVersusLeague ");
}

TEST(Sheets, MissingRowsAreReported) {
  auto& types = Data_Cars::PartTypes();
  // An unknown id gives an empty row that the caller has to test, whereas an index past the end
  // throws.
  EXPECT_FALSE(types.Item("rim")) << "ids are case-sensitive";
  EXPECT_THROW(types.Item(types.Length()), std::out_of_range);
}

TEST(Sheets, CellsBecomeValuesOfTheirColumnsType) {
  EXPECT_EQ(Data_Cars::PartTypes().Wing()->de, "Spoiler");
  EXPECT_EQ(Data_Cars::tyre().tyre03()->partType, DPart::ePartType::Tyre);
  // The extra parentheses keep the macro from splitting its arguments at the commas between the
  // braces.
  EXPECT_EQ(Data_Cars::Settings().Globals()->paidBodykitCosts, (std::vector{10, 20, 30, 30, 30}));
}

// The settings screen composes the id of a quality from its tier and its resolution.
TEST(Sheets, EveryQualityTierHasThreeResolutions) {
  for (const std::string tier : {"Low", "Medium", "High", "Ultra"}) {
    EXPECT_EQ(Data_Common::Quality().Item(tier)->resolutionScale, 1) << tier;
    EXPECT_EQ(Data_Common::Quality().Item(tier + "_75p")->resolutionScale, .75f) << tier;
    EXPECT_EQ(Data_Common::Quality().Item(tier + "_50p")->resolutionScale, .5f) << tier;
  }
}

TEST(Sheets, ServerCallsNameTheirParameters) {
  auto& calls = Data_Common::ServerCalls();
  EXPECT_THAT(calls.raceStart()->paramters, ElementsAre("raceType", "carID", "raceLevel", "gridSize"));
  EXPECT_THAT(calls.raceStart()->optionalParamters, ElementsAre("skipSteps"));
}

TEST(Sheets, AlternativesOfServerCallsExist) {
  auto& calls = Data_Common::ServerCalls();
  // An empty id means that the call has no alternative. Any other id must belong to a row of this
  // sheet.
  for (auto call : calls) EXPECT_TRUE(call->altCallID.empty() || calls.ContainsKey(call->altCallID)) << call->id;
}

// A player doesn't need to know that the recording of a race couldn't be stored.
TEST(Sheets, OnlySavingAGhostMayFailSilently) {
  auto& calls = Data_Common::ServerCalls();
  for (auto call : calls) {
    const bool mayFailSilently = call == calls.raceSaveGhost();
    // The comparison works in both directions: saving a ghost must suppress errors, and the other
    // calls must not.
    EXPECT_EQ(call->suppressErrors, mayFailSilently) << call->id;
  }
}
