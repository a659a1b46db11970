#include <set>
#include "tests/server/Device.h"

namespace {

TEST_F(ServerTest, PlayersWhoChooseTheSameWordsHaveDifferentNames) {
  const Value words = Value::Map{{"firstID", 2}, {"lastID", 3}};
  Device other(server, "tablet");
  std::set<std::string> names;  // in alphabetical order; the second player's name is the first player's name with a number
  for (Device* player : {&device, &other}) {
    player->Begin();
    names.insert(player->Call("profileSetName", words)["displayName"].AsText());
    EXPECT_EQ(player->error, ErrorCode::SUCCESS);
  }
  EXPECT_EQ(names.size(), 2u);
  names.insert(device.Call("profileSetName", words)["displayName"].AsText());
  EXPECT_EQ(names.size(), 2u) << "players who choose their own name again keep it";
  device.Call("profileSetName", Value::Map{{"firstID", 3}, {"lastID", 2}});
  EXPECT_EQ(other.Call("profileSetName", words)["displayName"].AsText(), *names.begin()) << "the name is free again";
}

TEST_F(ServerTest, FurtherPagesOfferOtherNames) {
  constexpr size_t pages = 3, namesInPage = 10;
  device.Begin();
  std::set<std::string> names;
  for (size_t page = 1; page <= pages; ++page) {
    const Value offered = device.Call("nameReserve", Value::Map{{"page", int(page)}});
    for (auto& name : offered["results"].AsList()) names.insert(name["display"].AsText());
  }
  EXPECT_EQ(names.size(), pages * namesInPage);
}

// Most players are the first player of their own server.
TEST(Names, DifferForTheFirstPlayersOfSeveralServers) {
  std::set<std::string> names;
  for (const char* folder : {"/a", "/b", "/c", "/d"}) {
    server::GameServer server;
    server.Start(0, engine::Files::DataFolder() + folder);
    Device device(server, "phone");
    device.Begin();
    names.insert(device.Call("nameReserve", engine::Value::Map{{"page", 1}})["results"][0]["display"].AsText());
  }
  EXPECT_GT(names.size(), 1u);
}

}  // namespace
