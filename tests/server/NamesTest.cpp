/*
 * Checks how the server gives out display names: unique among its players, kept by their owner,
 * free again after a change, and varied in the lists it offers. Two devices on one server compete
 * for the same words, and a separate test compares several new servers.
 */
#include <set>
#include "tests/server/ServerTest.h"

namespace {

// Names consist of two words, which the player chooses by their numbers.
struct NamesTest : PlayerTest {
  Device otherPlayer{server, "tablet"};

  NamesTest() { otherPlayer.Begin(); }
  static std::string ChooseName(Device& player, int firstWord, int lastWord) {
    return player.Call("profileSetName", {{"firstID", firstWord}, {"lastID", lastWord}})["displayName"].AsText();
  }
};

TEST_F(NamesTest, PlayersWhoChooseTheSameWordsHaveDifferentNames) {
  const std::string name = ChooseName(device, 2, 3);
  // The second player gets the same words with a number behind them.
  EXPECT_EQ(ChooseName(otherPlayer, 2, 3), name + "2");
}

TEST_F(NamesTest, PlayersWhoChooseTheirOwnNameKeepIt) {
  const std::string name = ChooseName(device, 2, 3);
  // The player's own name must not count as taken, or it would come back with a number.
  EXPECT_EQ(ChooseName(device, 2, 3), name);
}

TEST_F(NamesTest, PreviousNamesAreFree) {
  const std::string name = ChooseName(device, 2, 3);
  ChooseName(device, 3, 2);
  EXPECT_EQ(ChooseName(otherPlayer, 2, 3), name);
}

TEST_F(NamesTest, EachPageOffersOtherNames) {
  constexpr size_t pages = 3, namesPerPage = 10;
  std::set<std::string> names;
  for (size_t page = 1; page <= pages; ++page) {
    const Value offered = device.Call("nameReserve", {{"page", page}});
    for (auto& name : offered["results"].AsList()) names.insert(name["display"].AsText());
  }
  // The set drops repetitions, so a single name offered twice would leave 29 instead of 30.
  EXPECT_EQ(names.size(), pages * namesPerPage);
}

// Most players are the first player of their own server.
TEST(Names, DifferForTheFirstPlayersOfSeveralServers) {
  std::set<std::string> names;
  // A folder of its own makes each server start without players.
  for (const char* folder : {"/a", "/b", "/c", "/d"}) {
    server::GameServer server;
    server.Start(/*port=*/0, engine::Files::DataFolder() + folder);
    Device device(server, "phone");
    device.Begin();
    names.insert(device.Call("nameReserve", {{"page", 1}})["results"][0]["display"].AsText());
  }
  // Two servers may offer the same name by chance; the test fails only if all four do.
  EXPECT_GT(names.size(), 1u);
}

}  // namespace
