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

// The rewards of many races have to add up, whatever happens: a player uses three devices, and sometimes races on a friend's device
// while results are pending. The game is closed or killed at any time, and the connection loses answers.
struct RaceSettledAnywhere : RaceSettled {
  // What the player does after a race.
  enum class Ending {
    Continue,         // continues on this device once the results have been sent
    TakeBack,         // takes the account back from the friend's device, and continues
    EndAfterResults,  // closes the game once the results have been sent, and continues on any device
    EndAtOnce         // closes the game while it sends the results, and continues on any device
  };
  static constexpr int devices = 3;
  int racesElsewhere = 0;  // number of races on the friend's device, where they don't count for missions
  std::mt19937 dice;
  std::atomic<int> percentLost = 0;  // percentage of answers that get lost; only answers to calls that report a race
  std::atomic<uint32_t> callCount = 0;
  const std::string home = engine::Files::DataFolder();
  UnreliableConnection connection{
      home + "/server", [this](auto& request, auto& answer, auto& response) { LoseSomeAnswers(request, answer, response); }};
  Device friendsDevice{[this] { return connection.Port(); }, "a friend's"};

  void LoseSomeAnswers(const httplib::Request& request, const std::string& answer, httplib::Response& response) {
    // Only answers to these calls get lost. The answer to sessionWhoAmI has the receipt of the last race.
    const bool reportsRace =
        std::ranges::any_of(std::array{"/raceEnd", "/caseSetPending", "/profileUpdateInventory", "/sessionWhoAmI"},
            [&](const char* name) { return request.path.ends_with(name); });
    if (reportsRace && UnreliableConnection::IsSelected(++callCount, percentLost)) response.status = 503;
    else response.set_content(answer, WireFormat::contentType);
  }
  bool Chance(int percent) { return int(dice() % 100) < percent; }
  void PlayOnDevice(int device) {
    engine::Files::SetDataFolder(home + "/device" + std::to_string(device));
    engine::Files::MakeFolder(engine::Files::DataFolder());
    PlayOn(connection.Address());
  }
  // Links a device to the player's account. Takes a copy, since the session that this starts isn't needed again.
  static void Join(Device device) {
    device.Begin();
    device.Call("sessionFacebookLogin", Value::Map{{"token", LocalAccountProof("Facebook")}});
    EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  }
  void JoinAll() {
    for (int device = 0; device < devices; ++device) {
      PlayOnDevice(device);
      Join(Device([this] { return connection.Port(); }, Storage::ServerSettings().DeviceID()));
      engine::Reset();
    }
    Join(friendsDevice);
  }
  // Wins a race on the friend's device, which makes the same calls as the game.
  void WinOnFriendsDevice() {
    const int percentLostBefore = percentLost.exchange(0);  // this device doesn't repeat calls

    // The race
    friendsDevice.Call("sessionInit");
    const std::string car = friendsDevice.Call("carGetAllDetails")["cars"].AsMap().begin()->first;
    const Value race = friendsDevice.Call(
        "raceGetOpponents", Value::Map{{"raceType", "Race"}, {"versusID", "Versus_4p"}, {"carID", car}})["raceID"];
    friendsDevice.Call("raceStart", Value::Map{{"raceID", race}, {"carID", car}, {"raceLevel", "Level"}, {"opponents", nullptr}});
    friendsDevice.Call("raceEnd", Value::Map{{"raceID", race}, {"won", 1}, {"carDamage", 0}, {"finishPosn", 1}});

    // The case that the race gives
    friendsDevice.Call("caseSetPending", Value::Map{{"caseID", "Common"}, {"caseType", "Common"}, {"caseCategory", "slot"}});

    // The cash, with the receipt by which RaceSettlement recognises a reported race
    constexpr int lastStep = 3;  // number of the last step in which RaceSettlement reports a race
    const std::string receipt = engine::WriteJson(Value::Map{{"race", race}, {"step", lastStep}});
    friendsDevice.Call("profileUpdateInventory",
        Value::Map{{"items", Value::Map{{"c_Cash", cashPerRace}}}, {"data", Value::Map{{"raceSettlement", receipt}}}});
    EXPECT_EQ(friendsDevice.error, ErrorCode::SUCCESS) << friendsDevice.message;

    CountWin();
    ++racesElsewhere;
    percentLost = percentLostBefore;
  }

  static void PlayWhileServerWorks(int frames) {
    for (; frames > 0; --frames) {
      world::Frames();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }

  // Wins a race on this device, followed by a random one of the endings. If the results of the last race can't be sent yet, does
  // nothing, since the next race can't start before that; the test then tries again. The probabilities are chosen so that each case
  // occurs now and then.
  void RaceOnce() {
    percentLost = Chance(50) ? 25 : 0;
    if (!SettleLastRace()) return;
    const std::string race = StartRace();
    const bool isTakenOver = Chance(30);  // the friend's device takes over the account, so the server refuses this device's calls
    if (isTakenOver) WinOnFriendsDevice();

    std::optional<RaceBench> bench(std::in_place);
    bool canLeaveResults = false;
    Win(*bench, race, [&] { canLeaveResults = true; });
    PlayWhileServerWorks(2 + int(dice() % 30));

    const auto awaitResults = [&] { EXPECT_TRUE(world::Await([&] { return canLeaveResults; })); };
    switch (isTakenOver ? DrawEndingAfterTakeover() : DrawEnding()) {
      case Ending::Continue: awaitResults(); break;
      case Ending::TakeBack: AwaitSuccess([](auto answer) { Storage::User().ConfirmDeviceActive(answer); }); break;
      case Ending::EndAfterResults:
        awaitResults();
        ContinueOnAnyDevice(bench);
        break;
      case Ending::EndAtOnce: ContinueOnAnyDevice(bench); break;
    }
  }
  bool SettleLastRace() {
    ComeHome();
    world::Finish(RaceSettlement::Settle());
    return RaceSettlement::IsSettled();
  }
  Ending DrawEnding() {
    if (!Chance(40)) return Ending::EndAtOnce;
    return Chance(50) ? Ending::Continue : Ending::EndAfterResults;
  }
  // The server refuses the results from this device, so the player can't simply continue.
  Ending DrawEndingAfterTakeover() { return Chance(50) ? Ending::TakeBack : Ending::EndAtOnce; }
  void ContinueOnAnyDevice(std::optional<RaceBench>& bench) {
    EndGame(bench);
    PlayOnDevice(int(dice() % devices));
  }
  void EndGame(std::optional<RaceBench>& bench) {
    percentLost = 0;  // the next session has to begin
    const auto end = [&] {
      bench.reset();
      engine::Reset();
    };
    if (Chance(70)) EndAsIfKilled(end);
    else end();
  }
};

// VEXA_ROAD_SEED changes the course of events, VEXA_ROAD_RACES the number of races.
TEST_F(RaceSettledAnywhere, AddsUpInTheEnd) {
  dice.seed(uint32_t(NumberVariable("SEED", 3)));
  const int wantedRaces = NumberVariable("RACES", 8);
  JoinAll();
  PlayOnDevice(0);
  TakeVersusMissions();
  while (wins.races < wantedRaces && !HasFailure()) RaceOnce();
  percentLost = 0;
  for (int device = 0; device < devices; ++device) {
    engine::Reset();
    PlayOnDevice(device);
    ComeHome();
  }
  ExpectAllRewardsOnce();
  ExpectMissionProgress(0, wins.races - racesElsewhere);
}
