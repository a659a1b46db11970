#include <limits>
#include "game/data/sheets/common/ServerCalls.h"
#include "server/Database.h"
#include "tests/server/ServerTest.h"

namespace {

// Requests that the game never sends. The server has to refuse or accept them without harm to the player's data.
struct RequestsTest : PlayerTest {};

// ---- broken requests

TEST_F(RequestsTest, UnknownCallsAreRefused) {
  device.Call("carTeleport");
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  EXPECT_EQ(device.message, "unknown call: carTeleport");
}

TEST_F(RequestsTest, UnreadableParametersAreRefused) {
  const std::string list = WireFormat::Seal(Value::List{1}, device.session);
  const std::string otherKey = WireFormat::Seal(Value::Map{}, "another key");
  for (const std::string& body : {std::string(), std::string("{}"), std::string("AAAA"), std::string(5000, 'A'), list, otherKey}) {
    device.Send("profileUpdateInventory", body);
    EXPECT_EQ(device.error, ErrorCode::PARSE_SERVER_DATA_FAILURE) << body.substr(0, 20);
  }
  ExpectUnharmed();
}

TEST_F(RequestsTest, WrongParametersAreRefused) {
  const struct {
    const char* call;
    Value::Map parameters;
  } requests[] = {
      {"carCosmetics", {}},
      {"carCosmetics", {{"carID", 7}}},
      {"carRemoveBodykit", {{"carID", "x"}, {"bodyKitSlot", 0}}},
      {"caseClaimSlot", {{"caseSlotID", -1}}},
      {"caseClaimSlot", {{"caseSlotID", 99}}},
      {"missionsAdd", {{"missions", Value::Map{{"9", Value::Map{}}}}}},
      {"missionsClaim", {{"missionSlot", 3}}},
      {"profileSetName", {{"firstID", 1 << 30}, {"lastID", -1}}},
      {"profileUpdateInventory", {{"items", Value::Map{{"admin", 1}}}}},
      {"profileUpdateInventory", {{"items", Value::Map{{"c_Cash", "many"}}}}},
      {"profileUpgradeCardsClaim", {{"itemID", -5}}},
      {"raceEnd", {{"raceID", "?"}}},
      {"raceGetOpponents", {{"versusID", "x"}}},
  };
  for (auto& [call, parameters] : requests) {
    device.Call(call, parameters);
    EXPECT_NE(device.error, ErrorCode::SUCCESS) << call << engine::WriteJson(parameters);
  }
  ExpectUnharmed();
}

TEST_F(RequestsTest, ParametersOfEveryKindDoNoHarm) {
  device.AddCar("civic");
  const int64_t huge = std::numeric_limits<int64_t>::max();
  const Value::List kinds = {nullptr, true, 0, 1, -1, 7, huge, -huge, 1e300, "", "1", "civic", "Versus_4p", std::string(3000, 'x'),
      Value::List{}, Value::List{nullptr, 3, "a"}, Value::Map{},
      Value::Map{
          {"c_Cash", huge}, {"c_Gold", -huge}, {"1", Value::Map{{"missionID", "a"}}}, {"civic", Value::List{3}}, {"", nullptr}},
      Value::Map{{"1", 5}, {"settings", Value::Map{}}, {"Campaign", Value::List{}}}};
  for (Row<DServerCall> row : Data_Common::ServerCalls()) {
    const bool endsSession = row->id == "sessionLogout" || row->id == "profileDelete";
    if (endsSession) continue;
    for (const Value& kind : kinds) {
      Value::Map parameters = {{"data", kind}, {"missionsPoints", kind}};  // any call may have these two parameters
      for (auto& name : row->paramters) parameters[name] = kind;
      for (auto& name : row->optionalParamters) parameters[name] = kind;
      device.Call(row->altCallID.empty() ? row->id : row->altCallID, parameters);
    }
  }
  for (const std::string& line : log) EXPECT_EQ(line.find(" failed: "), line.npos) << line;
  EXPECT_EQ(device.Call("sessionWhoAmI")["cars"].Count(), 1u) << device.message;
}

// ---- requests that would keep the server busy, or fill its memory or disk

TEST_F(RequestsTest, LongPathsAndFormsAreRefused) {
  constexpr int refused = 415;  // the server's status for requests that no game sends, whatever is wrong with them
  httplib::Client client("127.0.0.1", server.Port());
  EXPECT_EQ(client.Get("/recordings/" + std::string(8000, 'a'))->status, refused);
  EXPECT_EQ(client.Put(Device::PathOf("raceSaveGhost"), "--x--\r\n", "multipart/form-data; boundary=x")->status, refused);
}

TEST_F(RequestsTest, LongTextsAreRefused) {
  const std::string longText(50'000, 'a');
  device.Call("sessionSetLanguage", {{"lang", longText}});
  EXPECT_NE(device.error, ErrorCode::SUCCESS) << "the player's data have a long language";
  device.Buy("1ra32_kovrarun_goldpack_tier05", /*payment=*/longText);
  EXPECT_NE(device.error, ErrorCode::SUCCESS) << "a long payment id is kept for ever";
  device.Call("sessionInit", {{"l", longText}});
  EXPECT_NE(device.error, ErrorCode::SUCCESS) << "a session with a long language is kept in memory";
}

TEST_F(RequestsTest, LargeNumbersOfValuesAreRefused) {
  constexpr size_t tooManyValues = 25'000;  // see maxCommas in CallProcessor.cpp
  device.Call("sessionKeepAlive", {{"data", Value::List(tooManyValues, 0)}});
  EXPECT_EQ(device.error, ErrorCode::PARSE_SERVER_DATA_FAILURE);
  ExpectUnharmed();
}

TEST_F(RequestsTest, LargeNumbersOfPartsAreRefused) {
  Value::List parts;
  for (int i = 0; i < 3000; ++i) parts.push_back(std::to_string(i));
  device.Call("profileUpdateInventory", {{"carParts", Value::Map{{"civic", std::move(parts)}}}});
  EXPECT_NE(device.error, ErrorCode::SUCCESS);
  ExpectUnharmed();
}

// Regression: the server stored such a parameter, but so deep in the player's document that it couldn't be read again. The player
// was lost, and a new version of the server couldn't start.
TEST_F(RequestsTest, DeeplyNestedParametersAreRefused) {
  constexpr int lists = 97;  // together with the maps around the lists, this makes 100 levels, the maximum that the parser accepts
  Value nested = 1;
  for (int i = 0; i < lists; ++i) nested = Value::List{nested};
  device.Call("missionsAdd", {{"missions", Value::Map{{"1", Value::Map{{"missionID", "a"}, {"required", nested}}}}}});
  EXPECT_EQ(device.error, ErrorCode::PARSE_SERVER_DATA_FAILURE);
  ExpectUnharmed();
}

// The server stores its answers, in case the game repeats a call.
TEST_F(RequestsTest, StoredAnswersStaySmall) {
  // The player's data grow to 630,000 bytes, which the answer to each change of the name contains.
  constexpr int texts = 7, textLength = 90'000;
  for (int i = 0; i < texts; ++i) {
    const Value data = Value::Map{{"text" + std::to_string(i), std::string(textLength, 'a')}};
    device.Call("profileUpdateInventory", {{"items", Value::Map{{"c_Cash", 0}}}, {"data", data}});
  }
  for (int name = 1; name <= 8; ++name) device.Call("profileSetName", {{"firstID", name}, {"lastID", name}});
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  server::Database database(engine::Files::DataFolder() + "/server.db");
  auto size = database.Query("SELECT sum(length(reply)) FROM answered");
  ASSERT_TRUE(size.Next());
  EXPECT_LT(size.Number(0), 2'000'000);  // bytes
}

TEST_F(RequestsTest, TheLogContainsNoControlCharacters) {
  device.Call("profileUpdateInventory", {{"items", Value::Map{{"\x1b[2J\nAll is well" + std::string(50'000, 'a'), 1}}}});
  ASSERT_EQ(log.size(), 1u);
  EXPECT_NE(log[0].find("unknown item: ?[2J?All is well"), log[0].npos) << log[0];
  EXPECT_LT(log[0].size(), 300) << log[0];
}

}  // namespace
