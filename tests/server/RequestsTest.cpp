// Requests that the game never sends.
#include <limits>
#include "game/data/sheets/common/ServerCalls.h"
#include "server/Database.h"
#include "tests/server/Device.h"

using engine::Value;

namespace {

constexpr const char* goldPack = "1ra32_kovrarun_goldpack_tier05";

// If the server accepted such requests, strangers could keep it busy for minutes with a single megabyte.
TEST_F(ServerTest, LongPathsAndFormsAreRefused) {
  constexpr int refused = 415;  // the server's status for requests that no game sends, whatever is wrong with them
  httplib::Client client("127.0.0.1", server.Port());
  EXPECT_EQ(client.Get("/recordings/" + std::string(8000, 'a'))->status, refused);
  EXPECT_EQ(client.Put(Device::PathOf("raceSaveGhost"), "--x--\r\n", "multipart/form-data; boundary=x")->status, refused);
}

TEST_F(ServerTest, LongTextsAreRefused) {
  const std::string longText(50'000, 'a');
  device.Call("sessionInit", Value::Map{{"l", longText}});
  EXPECT_NE(device.error, ErrorCode::SUCCESS) << "thousands of sessions are kept in memory";
  device.Begin();
  device.Call("sessionSetLanguage", Value::Map{{"lang", longText}});
  EXPECT_NE(device.error, ErrorCode::SUCCESS) << "the language is part of the player's data";
  device.Buy(goldPack, longText);
  EXPECT_NE(device.error, ErrorCode::SUCCESS) << "payments are kept for ever";
}

TEST_F(ServerTest, PaymentsFromOneCallerAreLimited) {
  Device stranger(server, "stranger");
  stranger.from = "203.0.113.5";
  stranger.Begin();
  constexpr int paymentsPerDay = 200;  // as in CallProcessor.h
  int paid = 0;
  for (int i = 0; i < paymentsPerDay + 10; ++i) {
    stranger.Buy(goldPack, "payment " + std::to_string(i));
    if (stranger.error == ErrorCode::SUCCESS) ++paid;
  }
  EXPECT_EQ(paid, paymentsPerDay);
}

TEST_F(ServerTest, LargeNumbersOfValuesAreRefused) {
  constexpr size_t tooManyValues = 25'000;  // see maxCommas in CallProcessor.cpp
  device.Begin();
  device.Call("sessionKeepAlive", Value::Map{{"data", Value::List(tooManyValues, 0)}});
  EXPECT_EQ(device.error, ErrorCode::PARSE_SERVER_DATA_FAILURE) << "many small values take much memory";
  Value::List parts;
  for (int i = 0; i < 3000; ++i) parts.push_back(std::to_string(i));
  device.Call("profileUpdateInventory", Value::Map{{"carParts", Value::Map{{"civic", std::move(parts)}}}});
  EXPECT_NE(device.error, ErrorCode::SUCCESS) << "a car can't have so many parts";
  ExpectUnharmed();
}

// The server stores its answers, in case the game repeats a call.
TEST_F(ServerTest, StoredAnswersStaySmall) {
  device.Begin();
  // The player's data grow to 630,000 bytes, which the answer to each change of the name contains.
  constexpr int texts = 7, textLength = 90'000;
  for (int i = 0; i < texts; ++i) {
    const Value data = Value::Map{{"text" + std::to_string(i), std::string(textLength, 'a')}};
    device.Call("profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Cash", 0}}}, {"data", data}});
  }
  for (int name = 1; name <= 8; ++name) device.Call("profileSetName", Value::Map{{"firstID", name}, {"lastID", name}});
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  server::Database database(engine::Files::DataFolder() + "/server.db");
  auto size = database.Query("SELECT sum(length(reply)) FROM answered");
  ASSERT_TRUE(size.Next());
  EXPECT_LT(size.Number(0), 2'000'000);  // bytes
}

TEST_F(ServerTest, BrokenRequestsGetErrors) {
  device.Begin();
  device.Call("carTeleport");
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  EXPECT_EQ(device.message, "unknown call: carTeleport");
  for (const std::string& body : {std::string(), std::string("{}"), std::string("AAAA"), std::string(5000, 'A'),
           WireFormat::Seal(Value::List{1}, device.session), WireFormat::Seal(Value::Map{}, "another key")}) {
    device.Send("profileUpdateInventory", body);
    EXPECT_EQ(device.error, ErrorCode::PARSE_SERVER_DATA_FAILURE) << body.substr(0, 20);
  }
  const struct {
    const char* call;
    Value sent;
  } wrong[] = {// clang-format off
      {"carCosmetics", Value::Map{}},
      {"carCosmetics", Value::Map{{"carID", 7}}},
      {"carRemoveBodykit", Value::Map{{"carID", "x"}, {"bodyKitSlot", 0}}},
      {"caseClaimSlot", Value::Map{{"caseSlotID", -1}}},
      {"caseClaimSlot", Value::Map{{"caseSlotID", 99}}},
      {"missionsAdd", Value::Map{{"missions", Value::Map{{"9", Value::Map{}}}}}},
      {"missionsClaim", Value::Map{{"missionSlot", 3}}},
      {"profileSetName", Value::Map{{"firstID", 1 << 30}, {"lastID", -1}}},
      {"profileUpdateInventory", Value::Map{{"items", Value::Map{{"admin", 1}}}}},
      {"profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Cash", "many"}}}}},
      {"profileUpgradeCardsClaim", Value::Map{{"itemID", -5}}},
      {"raceEnd", Value::Map{{"raceID", "?"}}},
      {"raceGetOpponents", Value::Map{{"versusID", "x"}}}};
  // clang-format on
  for (auto& [call, sent] : wrong) {
    device.Call(call, sent);
    EXPECT_NE(device.error, ErrorCode::SUCCESS) << call << engine::WriteJson(sent);
  }
  ExpectUnharmed();
}

TEST_F(ServerTest, TheLogContainsNoControlCharacters) {
  device.Begin();
  device.Call("profileUpdateInventory", Value::Map{{"items", Value::Map{{"\x1b[2J\nAll is well" + std::string(50'000, 'a'), 1}}}});
  ASSERT_EQ(log.size(), 1u);
  EXPECT_NE(log[0].find("unknown item: ?[2J?All is well"), log[0].npos) << log[0];
  EXPECT_LT(log[0].size(), 300) << log[0];
}

// Regression: the server stored such a parameter, but so deep in the player's document that it couldn't be read again. The player
// was lost, and a new version of the server couldn't start.
TEST_F(ServerTest, DeeplyNestedParametersAreRefused) {
  // With the maps around it, the value has 100 levels, as many as the parser accepts.
  constexpr int depth = 97;
  device.Begin();
  Value nested = 1;
  for (int levels = 0; levels < depth; ++levels) nested = Value::List{nested};
  device.Call("missionsAdd", Value::Map{{"missions", Value::Map{{"1", Value::Map{{"missionID", "a"}, {"required", nested}}}}}});
  EXPECT_EQ(device.error, ErrorCode::PARSE_SERVER_DATA_FAILURE);
  ExpectUnharmed();
}

// The server has to refuse or accept any parameters of any call, without damaging the player's data.
TEST_F(ServerTest, ParametersOfEveryKindAreTakenOrRefused) {
  device.Begin();
  device.AddCar("civic");
  const int64_t huge = std::numeric_limits<int64_t>::max();
  const Value kinds[] = {nullptr, true, 0, 1, -1, 7, huge, -huge, 1e300, "", "1", "civic", "Versus_4p", std::string(3000, 'x'),
      Value::List{}, Value::List{nullptr, 3, "a"}, Value::Map{},
      Value::Map{
          {"c_Cash", huge}, {"c_Gold", -huge}, {"1", Value::Map{{"missionID", "a"}}}, {"civic", Value::List{3}}, {"", nullptr}},
      Value::Map{{"1", 5}, {"settings", Value::Map{}}, {"Campaign", Value::List{}}}};
  for (Row<DServerCall> row : Data_Common::ServerCalls()) {
    if (row->id == "sessionLogout" || row->id == "profileDelete") continue;
    for (auto& kind : kinds) {
      Value sent = Value::Map{{"data", kind}, {"missionsPoints", kind}};
      for (auto* names : {&row->paramters, &row->optionalParamters})
        for (auto& name : *names) sent.Set(name, kind);
      device.Call(row->altCallID.empty() ? row->id : row->altCallID, sent);
    }
  }
  for (auto& line : log) EXPECT_EQ(line.find(" failed: "), line.npos) << line;
  EXPECT_EQ(device.Call("sessionWhoAmI")["cars"].Count(), 1u) << device.message;
}

}  // namespace
