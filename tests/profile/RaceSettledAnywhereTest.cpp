// The rewards of many races add up, although the player changes devices, the game is killed, and the connection loses answers.
#include <array>
#include <optional>
#include <random>
#include "engine/storage/Files.h"
#include "game/profile/server/LocalAccountProof.h"
#include "game/race/modes/RaceSettlement.h"
#include "tests/EndAsIfKilled.h"
#include "tests/Variables.h"
#include "tests/player/UnreliableConnection.h"
#include "tests/profile/RaceSettled.h"
#include "tests/server/Device.h"

// A player uses three devices, and sometimes races on a friend's device while results are pending. The game is closed or killed at
// any time, and the connection loses answers.
struct RaceSettledAnywhere : RaceSettled {
  static constexpr int devices = 3;
  int racesElsewhere = 0;  // on the friend's device, where they don't count for missions
  std::mt19937 dice;
  std::atomic<int> percentLost = 0;  // of the answers to calls that report a race
  std::atomic<uint32_t> callCount = 0;
  const std::string home = engine::Files::DataFolder();
  UnreliableConnection connection{
      home + "/server", 100, [this](const httplib::Request& call, const std::string& answer, httplib::Response& reply) {
        const bool isRaceCall =
            std::ranges::any_of(std::array{"/raceEnd", "/caseSetPending", "/profileUpdateInventory", "/sessionWhoAmI"},
                [&](const char* name) { return call.path.ends_with(name); });
        if (isRaceCall && UnreliableConnection::IsDrawn(++callCount, percentLost)) reply.status = 503;
        else reply.set_content(answer, WireFormat::contentType);
      }};
  Device friendsDevice{[this] { return connection.Port(); }, "a friend's"};

  bool Chance(int percent) { return int(dice() % 100) < percent; }
  void PlayOn(int device) {
    engine::Files::SetDataFolder(home + "/device" + std::to_string(device));
    engine::Files::MakeFolder(engine::Files::DataFolder());
    Storage::ServerSettings().SetServerURL(connection.Address());
    Begin();
  }
  static void Join(Device device) {  // all devices belong to the same player
    device.Begin();
    device.Call("sessionFacebookLogin", Value::Map{{"token", LocalAccountProof("Facebook")}});
    EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  }
  void JoinAll() {
    for (int device = 0; device < devices; ++device) {
      PlayOn(device);
      Join(Device([this] { return connection.Port(); }, Storage::ServerSettings().DeviceID()));
      engine::Reset();
    }
    Join(friendsDevice);
  }
  // Wins a race on the friend's device, which makes the same calls as the game.
  void WinOnFriendsDevice() {
    const int percentLostBefore = percentLost.exchange(0);
    friendsDevice.Call("sessionInit");
    const std::string car = friendsDevice.Call("carGetAllDetails")["cars"].AsMap().begin()->first;
    const Value race = friendsDevice.Call(
        "raceGetOpponents", Value::Map{{"raceType", "Race"}, {"versusID", "Versus_4p"}, {"carID", car}})["raceID"];
    friendsDevice.Call("raceStart", Value::Map{{"raceID", race}, {"carID", car}, {"raceLevel", "Level"}, {"opponents", nullptr}});
    friendsDevice.Call("raceEnd", Value::Map{{"raceID", race}, {"won", 1}, {"carDamage", 0}, {"finishPosn", 1}});
    friendsDevice.Call("caseSetPending", Value::Map{{"caseID", "Common"}, {"caseType", "Common"}, {"caseCategory", "instant"}});
    const std::string receipt = engine::WriteJson(Value::Map{{"race", race}, {"step", 3}});
    friendsDevice.Call("profileUpdateInventory",
        Value::Map{{"items", Value::Map{{"c_Cash", cashPerRace}}}, {"data", Value::Map{{"raceSettlement", receipt}}}});
    EXPECT_EQ(friendsDevice.error, ErrorCode::SUCCESS) << friendsDevice.message;
    CountWin();
    ++racesElsewhere;
    percentLost = percentLostBefore;
  }

  // Wins a race on this device. Afterwards, the player may continue on this device, or end the game at any time and continue on
  // another device.
  void RaceOnce() {
    percentLost = Chance(50) ? 25 : 0;
    ComeHome();
    world::Finish(RaceSettlement::Settle());
    if (!RaceSettlement::IsSettled()) return;  // the next race can't start before the results of the last one have arrived
    const std::string race = StartRace();
    const bool isTakenOver = Chance(30);  // by the friend's device, so that the server refuses the calls of this one
    if (isTakenOver) WinOnFriendsDevice();

    std::optional<RaceBench> bench(std::in_place);
    bool isOver = false;
    Win(
        *bench, [&] { isOver = true; }, race);
    for (int frames = 2 + int(dice() % 30); frames > 0; --frames) {
      world::Frames();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    if (isTakenOver && Chance(50)) {
      EXPECT_EQ(AwaitAnswer([](auto answer) { Storage::User().ConfirmDeviceActive(answer); }), ErrorCode::SUCCESS);
      return;
    }
    if (!isTakenOver && Chance(40)) {
      EXPECT_TRUE(world::Await([&] { return isOver; }));
      if (Chance(50)) return;
    }

    percentLost = 0;
    const auto end = [&] {
      bench.reset();
      engine::Reset();
    };
    if (Chance(70)) EndAsIfKilled(end);
    else end();
    PlayOn(int(dice() % devices));
  }
};

// VEXA_ROAD_SEED changes the course of events, VEXA_ROAD_RACES the number of races.
TEST_F(RaceSettledAnywhere, AddsUpInTheEnd) {
  dice.seed(uint32_t(NumberVariable("SEED", 3)));
  const int wantedRaces = NumberVariable("RACES", 8);
  JoinAll();
  PlayOn(0);
  TakeVersusMissions();
  while (races < wantedRaces && !HasFailure()) RaceOnce();
  percentLost = 0;
  for (int device = 0; device < devices; ++device) {
    engine::Reset();
    PlayOn(device);
    ComeHome();
  }
  ExpectAllRewardsOnce();
  ExpectMissionProgress(0, races - racesElsewhere);
}
