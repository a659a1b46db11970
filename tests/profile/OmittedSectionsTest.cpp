#include <set>
#include "engine/storage/Files.h"
#include "engine/storage/Settings.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "tests/profile/Player.h"

// When a session starts, the game lists the sections of the profile that the device has already stored, so that the server can omit
// them.
struct OmittedSections : Player {
  using Sections = std::set<std::string>;
  // The sections that the server may omit. It always sends the special events, since they continue while the game is closed. It
  // also sends the miscellaneous data until the tutorial is over.
  static inline const Sections omissible{"Missions", "Garage", "Inventory", "Cases", "Skip", "Gifts", "UpgradeCards"};
  static Sections AllBut(const std::string& section) {
    Sections sections = omissible;
    sections.erase(section);
    return sections;
  }

  OmittedSections() { Start(existingPlayer); }
  // Returns the sections that the game has listed at the last start of a session, in parameters such as "hideCases".
  Sections ListOmitted() {
    constexpr std::string_view prefix = "hide";
    Sections sections;
    const Value sent = Sent("sessionInit");
    for (auto& [name, value] : sent.AsMap())
      if (name.starts_with(prefix) && value.AsLong() == 1) sections.insert(name.substr(prefix.size()));
    return sections;
  }
  Sections StartAndListOmitted() {
    Start(existingPlayer);
    return ListOmitted();
  }
};

TEST_F(OmittedSections, AreThoseThatTheFirstSessionHasDelivered) {
  EXPECT_THAT(ListOmitted(), testing::IsEmpty()) << "a new device has nothing yet";
  EXPECT_EQ(StartAndListOmitted(), omissible);
}

TEST_F(OmittedSections, ExcludeTheSectionOfAnInterruptedCall) {
  Storage::Set(DServerCall::runningCallsKey, "carUpgrade");  // the game ended during this call
  EXPECT_EQ(StartAndListOmitted(), AllBut("Garage"));
  EXPECT_EQ(StartAndListOmitted(), omissible) << "the session has delivered the section";
}

TEST_F(OmittedSections, ExcludeTheSectionOfAnUnreadableAnswer) {
  server.SetAnswer([](const GameServerDouble::Request&) { return GameServerDouble::Reply{"<html>"}; });
  EXPECT_EQ(AwaitAnswer([](auto callback) { Data_Common::ServerCalls().caseSetSlot()->Call(Value::Map{}, callback); }),
      ErrorCode::CALL_ERROR_ID_DESERIALISATION_FAILURE);
  UseSpecifiedAnswers();
  EXPECT_EQ(StartAndListOmitted(), AllBut("Cases"));
}

// The game requested all data, and ended before they arrived.
TEST_F(OmittedSections, AreNoneUntilARequestedRefreshHasSucceeded) {
  Storage::Set("RefreshUserInfo", true);
  Refuse("sessionInit", someError);
  EXPECT_EQ(Start(existingPlayer), someError);
  EXPECT_THAT(ListOmitted(), testing::IsEmpty());
  Allow("sessionInit");
  EXPECT_THAT(StartAndListOmitted(), testing::IsEmpty());
  EXPECT_EQ(StartAndListOmitted(), omissible);
}

// A damaged settings.json is replaced by the previous file, so the device's data may be older than the server's.
TEST_F(OmittedSections, AreNoneAfterTheSettingsWereRestored) {
  engine::Settings::Save();
  engine::Files::WriteAllText(engine::Files::DataFolder() + "/settings.json", "damaged");
  RestartGame();
  EXPECT_THAT(StartAndListOmitted(), testing::IsEmpty());
  EXPECT_EQ(User().Gold(), 20) << "the amount in existingPlayer";
}
