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
  static constexpr int64_t goldInPack = 500, rareCasePrice = 200;  // gold
  static constexpr int64_t cashPerGold = 17, cashInCase = 9;

  PersistentPlayer(std::function<int()> port, int number)
      : device(std::move(port), "phone " + std::to_string(number)), number(number), random(unsigned(number)) {}

  // Repeats a call until there is an answer, and starts a new session if the server has lost the old one, like the game.
  Value Call(const std::string& name, const Value& parameters = Value::Map{}) {
    for (;;) {
      const std::string body = device.Sealed(parameters);
      Value answer = device.Send(name, body);
      while (device.error == ErrorCode::CALL_ERROR_ID_HTTP_RESPONSE) {
        ++repeatedCalls;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        answer = device.Send(name, body);
      }
      if (device.error != ErrorCode::SERVER_REQUIRES_INIT || name == "sessionInit") {
        EXPECT_EQ(device.error, ErrorCode::SUCCESS) << name << ": " << device.message;
        return answer;
      }
      Call("sessionInit");  // the server has lost the session
    }
  }
  void Begin() {
    Call("sessionInit", Value::Map{{"l", "en"}});
    Call("sessionGuest", Value::Map{{"age", 30}, {"consentedToTerms", 1}, {"seenUnderageShopMessage", -1}});
  }
  void ChangeSomething() {
    ++changes;
    ++totalChanges;
    switch (random() % 7) {
      case 0: return BuyGold();
      case 1: return BuyCase();
      case 2: return OpenCase();
      case 3: return ChooseName();
      case 4: Call("sessionInit", Value::Map{{"l", "en"}}); return;
      default: return ExchangeGold();  // two in seven, since it is always possible
    }
  }
  void CheckProfile() {  // compares what the server has stored with what it should have
    const Value profile = Call("sessionWhoAmI");
    EXPECT_EQ(profile["items"]["c_Cash"].AsLong(), cash) << number;
    EXPECT_EQ(profile["items"]["c_Gold"].AsLong(), gold) << number;
    EXPECT_EQ(int(profile["pendingCases"].Count()), cases) << number;
    if (!name.empty()) {
      EXPECT_EQ(profile["displayName"].AsText(), name) << number;
    }
  }

  Device device;
  int changes = 0;  // number of changes so far, successful or not
  int repeatedCalls = 0;

  // What the server should have stored for this player.
  int cases = 0;
  int64_t cash = 0;
  int64_t gold = 100;
  std::string name;
  static inline std::atomic<int> totalChanges = 0;  // number of changes that all players together have made

 private:
  void BuyGold() {
    const std::string payment = std::to_string(number) + " pays " + std::to_string(changes);
    const Value bought = Call("storePurchase", Device::Purchase("1ra32_kovrarun_goldpack_tier05", payment));
    gold += goldInPack;
    EXPECT_EQ(bought["items"]["c_Gold"].AsLong(), gold);
  }
  void BuyCase() {
    if (gold < rareCasePrice) return;
    const Value bought = Call("caseSetPending",
        Value::Map{{"caseID", "Store_Rare"}, {"caseType", "StoreCase"}, {"caseCategory", "instant"},
            {"items", Value::Map{{"c_Gold", -rareCasePrice}}}});
    gold -= rareCasePrice;
    ++cases;
    EXPECT_EQ(bought["items"]["c_Gold"].AsLong(), gold);
    EXPECT_EQ(int(bought["pendingCases"].Count()), cases);
  }
  void OpenCase() {
    if (!cases) return;
    const std::string first = Call("caseGetAll")["pendingCases"].AsMap().begin()->first;
    const Value opened =
        Call("caseClaimInstant", Value::Map{{"pendingCaseID", first}, {"items", Value::Map{{"c_Cash", cashInCase}}}});
    cash += cashInCase;
    --cases;
    EXPECT_EQ(opened["items"]["c_Cash"].AsLong(), cash);
    EXPECT_EQ(int(opened["pendingCases"].Count()), cases);
  }
  void ChooseName() {  // players compete for the same names
    name = Call("profileSetName", Value::Map{{"firstID", 1}, {"lastID", 1 + number % 3}})["displayName"].AsText();
  }
  void ExchangeGold() {
    const int64_t spent = std::min(gold, 1 + int64_t(random() % 5));
    const Value exchanged =
        Call("profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Gold", -spent}, {"c_Cash", cashPerGold * spent}}}});
    cash += cashPerGold * spent;
    gold -= spent;
    EXPECT_EQ(exchanged["items"]["c_Cash"].AsLong(), cash);
  }

  const int number;
  std::minstd_rand random;
};
