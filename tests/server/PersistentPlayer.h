#pragma once
#include <algorithm>
#include <atomic>
#include <chrono>
#include <functional>
#include <random>
#include <string>
#include <thread>
#include <utility>
#include "tests/server/Device.h"

// A player who continues whatever happens to the server, and knows the expected result of each call.
class PersistentPlayer {
 public:
  using Value = engine::Value;

  // port: see ServerClient. number: determines the device and the player's random decisions
  PersistentPlayer(std::function<int()> port, int number)
      : device(std::move(port), "phone " + std::to_string(number)), number(number), random(unsigned(number)) {}

  // ---- what the player does
  void Begin() {
    StartSession();
    Call("sessionGuest", {{"age", Device::playersAge}});
  }
  // Makes a random change, if it is possible now: not every player has a case to open.
  void ChangeSomething() {
    ++changes;
    ++totalChanges;
    switch (random() % 7) {
      case 0: return BuyGold();
      case 1: return BuyCase();
      case 2: return OpenCase();
      case 3: return ChooseName();
      case 4: return StartSession();
      default: return ExchangeGold();  // chosen more often, since players can always exchange gold
    }
  }
  // Repeats a call until the server answers, like the game. If the server has lost the session, begins a new one.
  Value Call(const std::string& call, const Value::Map& parameters = {}) {
    for (;;) {
      Value answer = SendUntilAnswered(call, device.Sealed(parameters));
      const bool hasLostSession = device.error == ErrorCode::SERVER_REQUIRES_INIT && call != "sessionInit";
      if (!hasLostSession) {
        EXPECT_EQ(device.error, ErrorCode::SUCCESS) << call << ": " << device.message;
        return answer;
      }
      StartSession();
    }
  }

  // ---- checks
  std::string name;  // the name that the player has chosen; "" before

  // Compares what the server has stored with what the player should have.
  void CheckProfile() {
    const Value profile = Call("sessionWhoAmI");
    EXPECT_EQ(profile["items"]["c_Cash"].AsLong(), cash) << number;
    EXPECT_EQ(profile["items"]["c_Gold"].AsLong(), gold) << number;
    EXPECT_EQ(int(profile["pendingCases"].Count()), cases) << number;
    if (!name.empty()) {
      EXPECT_EQ(profile["displayName"].AsText(), name) << number;
    }
  }

  // ---- statistics
  int changes = 0;                                  // number of calls of ChangeSomething
  static inline std::atomic<int> totalChanges = 0;  // the same for all players together
  int repeatedCalls = 0;

 private:
  // Sends the same bytes each time, by which the server recognises a repeated call.
  Value SendUntilAnswered(const std::string& call, const std::string& body) {
    Value answer = device.Send(call, body);
    while (device.error == ErrorCode::CALL_ERROR_ID_HTTP_RESPONSE) {
      ++repeatedCalls;
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
      answer = device.Send(call, body);
    }
    return answer;
  }

  // ---- changes
  static constexpr int64_t goldInPack = 500, rareCasePrice = 200;  // gold
  static constexpr int64_t cashPerGold = 17, cashInCase = 9;

  void StartSession() { Call("sessionInit", {{"l", "en"}}); }
  void BuyGold() {
    const std::string payment = std::to_string(number) + " pays " + std::to_string(changes);
    const Value bought = Call("storePurchase", Device::Purchase("1ra32_kovrarun_goldpack_tier05", payment));
    gold += goldInPack;
    EXPECT_EQ(bought["items"]["c_Gold"].AsLong(), gold);
  }
  void BuyCase() {
    if (gold < rareCasePrice) return;
    const Value bought =
        Call("caseSetPending", With(InstantCase("Store_Rare", "StoreCase"), {{"items", Value::Map{{"c_Gold", -rareCasePrice}}}}));
    gold -= rareCasePrice;
    ++cases;
    EXPECT_EQ(bought["items"]["c_Gold"].AsLong(), gold);
    EXPECT_EQ(int(bought["pendingCases"].Count()), cases);
  }
  void OpenCase() {
    if (!cases) return;
    const std::string first = Call("caseGetAll")["pendingCases"].AsMap().begin()->first;
    const Value opened = Call("caseClaimInstant", {{"pendingCaseID", first}, {"items", Value::Map{{"c_Cash", cashInCase}}}});
    cash += cashInCase;
    --cases;
    EXPECT_EQ(opened["items"]["c_Cash"].AsLong(), cash);
    EXPECT_EQ(int(opened["pendingCases"].Count()), cases);
  }
  void ChooseName() {
    const int lastName = 1 + number % 3;  // the same for every third player, so that players compete for names
    name = Call("profileSetName", {{"firstID", 1}, {"lastID", lastName}})["displayName"].AsText();
  }
  void ExchangeGold() {
    const int64_t spent = std::min(gold, 1 + int64_t(random() % 5));
    const int64_t gained = cashPerGold * spent;
    const Value exchanged = Call("profileUpdateInventory", {{"items", Value::Map{{"c_Gold", -spent}, {"c_Cash", gained}}}});
    gold -= spent;
    cash += gained;
    EXPECT_EQ(exchanged["items"]["c_Cash"].AsLong(), cash);
  }

  Device device;
  const int number;
  std::minstd_rand random;

  // What the server should have stored for this player, besides the name
  int64_t cash = 0;
  int64_t gold = 100;  // of a new player
  int cases = 0;
};
