#include <random>
#include "engine/storage/Files.h"
#include "game/profile/server/LocalAccountProof.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/modes/SettlementReceipt.h"
#include "tests/EndAsIfKilled.h"
#include "tests/Variables.h"
#include "tests/player/UnreliableConnection.h"
#include "tests/profile/RaceSettled.h"
#include "tests/server/Device.h"

// The rewards of many races have to add up, whatever happens: a player uses three devices, and sometimes races on a friend's device
// while results are pending. The game is closed or killed at any time, and the connection loses answers.
struct RaceSettledAnywhere : RaceSettled {
  static constexpr int devices = 3;
  std::mt19937 dice;
  // For Forward, which the threads of the connection call:
  std::atomic<int> percentLost = 0;          // percentage of answers that get lost; only answers to calls that report a race
  std::atomic<uint32_t> reportingCalls = 0;  // number of these calls so far

  const std::string home = engine::Files::DataFolder();
  UnreliableConnection connection{
      home + "/server", [this](auto& request, auto& answer, auto& response) { Forward(request, answer, response); }};
  Device friendsDevice{[this] { return connection.Port(); }, "a friend's"};
  int racesOnFriendsDevice = 0;

  bool Chance(int percent) { return int(dice() % 100) < percent; }

  void Forward(const httplib::Request& request, const std::string& answer, httplib::Response& response) {
    // The game reads the receipt of the last race from the answer to sessionWhoAmI.
    static constexpr const char* reports[] = {"/raceEnd", "/caseSetPending", "/profileUpdateInventory", "/sessionWhoAmI"};
    const bool reportsRace = std::ranges::any_of(reports, [&](const char* name) { return request.path.ends_with(name); });
    const bool isLost = reportsRace && UnreliableConnection::IsSelected(++reportingCalls, percentLost);
    if (isLost) response.status = 503;  // the server has processed the call, but the game doesn't know that
    else response.set_content(answer, WireFormat::contentType);
  }

  // ---- devices
  void PlayOnDevice(int device) {
    engine::Files::SetDataFolder(home + "/device" + std::to_string(device));
    engine::Files::MakeFolder(engine::Files::DataFolder());
    PlayOn(connection.Address());
  }
  // Signs the player in on all devices, which then share the progress.
  void JoinDevices() {
    for (int device = 0; device < devices; ++device) {
      PlayOnDevice(device);
      Device clientOfThisDevice([this] { return connection.Port(); }, Storage::ServerSettings().DeviceID());
      Join(clientOfThisDevice);
      EndGame();
    }
    Join(friendsDevice);
  }
  static void Join(Device& device) {
    device.Begin();
    device.Call("sessionFacebookLogin", {{"token", LocalAccountProof("Facebook")}});
    EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  }

  // ---- races
  // Wins a race on the friend's device, which makes the same calls as the game.
  void WinOnFriendsDevice() {
    const int percentLostBefore = percentLost.exchange(0);  // this device doesn't repeat calls

    friendsDevice.Call("sessionInit");
    const std::string car = friendsDevice.Call("carGetAllDetails")["cars"].AsMap().begin()->first;
    const Value race = friendsDevice.StartVersusRace(car);
    friendsDevice.EndRace(race);
    friendsDevice.Call("caseSetPending", {{"caseID", "Common"}, {"caseType", "Common"}, {"caseCategory", "slot"}});

    Value cash = Value::Map{{"items", Value::Map{{"c_Cash", cashPerRace}}}};
    SettlementReceipt{.raceID = race["raceID"].AsText(), .step = SettlementStep::Cash}.AddTo(cash);
    friendsDevice.Call("profileUpdateInventory", cash);
    EXPECT_EQ(friendsDevice.error, ErrorCode::SUCCESS) << friendsDevice.message;

    CountWin();
    ++racesOnFriendsDevice;
    percentLost = percentLostBefore;
  }

  // Wins a race on the current device, and continues in a random way. Does nothing if the results of the last race can't be sent
  // yet, since no other race can start before that. The probabilities are chosen so that everything happens now and then.
  void RaceOnce() {
    percentLost = Chance(50) ? 25 : 0;
    ComeHome();
    world::Finish(RaceSettlement::Settle());  // as before each race: sends results that the home screen couldn't send
    if (!RaceSettlement::IsSettled()) return;

    StartRace();
    const bool isTakenOver = Chance(30);  // by the friend's device; the server then refuses calls from the current device
    if (isTakenOver) WinOnFriendsDevice();
    Win();
    PlayWhileServerWorks(2 + int(dice() % 30));
    if (isTakenOver) ContinueAfterTakeover();
    else ContinueAfterRace();
  }
  void ContinueAfterTakeover() {
    const bool takesAccountBack = Chance(50);
    if (takesAccountBack) AwaitSuccess([](auto callback) { Storage::User().ConfirmDeviceActive(callback); });
    else ChangeDevice();
  }
  void ContinueAfterRace() {
    const bool awaitsResults = Chance(40);
    if (!awaitsResults) return ChangeDevice();
    EXPECT_TRUE(world::Await([this] { return canLeaveResults; }));
    const bool staysOnDevice = Chance(50);
    if (!staysOnDevice) ChangeDevice();
  }
  // Closes or kills the game, and continues on a random device, which may be the same.
  void ChangeDevice() {
    percentLost = 0;  // so that the next session can begin
    const bool isKilled = Chance(70);
    if (isKilled) EndAsIfKilled([this] { EndGame(); });
    else EndGame();
    PlayOnDevice(int(dice() % devices));
  }
};

// VEXA_ROAD_SEED changes the course of events, VEXA_ROAD_RACES the number of races.
TEST_F(RaceSettledAnywhere, AddsUpInTheEnd) {
  dice.seed(uint32_t(NumberVariable("SEED", 3)));
  const int races = NumberVariable("RACES", 8);
  JoinDevices();
  PlayOnDevice(0);
  TakeVersusMissions();
  while (wins.races < races && !HasFailure()) RaceOnce();

  percentLost = 0;
  for (int device = 0; device < devices; ++device) {
    EndGame();
    PlayOnDevice(device);
    ComeHome();
  }
  ExpectAllRewardsOnce();
  ExpectMissionToWin(wins.races - racesOnFriendsDevice);
}
