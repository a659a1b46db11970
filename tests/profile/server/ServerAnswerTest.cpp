// How calls read the server's answers, and its errors.
#include "engine/net/Ciphers.h"
#include "engine/storage/Files.h"
#include "game/data/EconomyText.h"
#include "game/profile/server/WireFormat.h"
#include "tests/profile/server/ServerCalls.h"

// The tests sell a car through a server double and then check what the game made of the answer:
// the code that Sell returns, the values and the message kept by the call, and the log. A test
// that needs a special answer sets it before Sell. The cases go from absent or mistyped values
// through damaged transmissions to refusals, which can also make the game reload parts of the
// profile. The last test sells nothing, but loads a damaged economy file.
TEST_F(ServerCalls, ValuesOfTheWrongTypeReadAsEmpty) {
  server.SetAnswer([](const Request& request) {
    // Only "price" is read below as the type it has. "name" is read as a number and "list" as a
    // list, which gives 0 and an empty list.
    return GameServerDouble::Ok(request, {{"price", 5}, {"name", "text"}, {"list", 5}});
  });
  Sell();
  const Row<DServerCall> call = calls->carSell();
  EXPECT_EQ(call->GetItem<int64_t>("price"), 5);
  EXPECT_TRUE(call->GetList("list").empty());
  EXPECT_EQ(call->GetItem<int64_t>("name"), 0);
  // In this message, T is the type that the caller asked for, and "Expected" names the type that
  // the value has.
  EXPECT_TRUE(logged.Has("GetItem<T>[name] type is invalid. T: long, Expected: text"));
}

TEST_F(ServerCalls, AbsentValuesReadAsEmpty) {
  Sell();
  // Starts at 3 to show that TryGetItem overwrites the variable even if it fails. A caller can't
  // put a default value there.
  int64_t number = 3;
  EXPECT_FALSE(calls->carSell()->TryGetItem("absent", number));
  EXPECT_EQ(number, 0);
  EXPECT_FALSE(logged.Has("absent")) << "TryGetItem reports an error";
}

TEST_F(ServerCalls, TransmissionErrorsHaveTheirCodes) {
  constexpr int badStatus = ErrorCode::CALL_ERROR_ID_HTTP_RESPONSE;
  constexpr int unreadable = ErrorCode::CALL_ERROR_ID_DESERIALISATION_FAILURE;
  constexpr int badPayload = ErrorCode::CALL_ERROR_ID_INVALID_PAYLOAD;
  // The JSON and the Base64 text are intact and only the key is wrong, so the error is badPayload
  // instead of unreadable.
  const std::string wronglySealed = R"({"p": ")" + WireFormat::Seal(Value::Map(), "another key") + "\"}";
  const struct {
    Reply reply;
    int error;
    const char* message;
  } cases[] = {
      {.reply = {"", 404}, .error = badStatus, .message = "404"},
      {.reply = {"", 500}, .error = badStatus, .message = "500"},
      {.reply = {""}, .error = unreadable, .message = "Empty"},
      {.reply = {"<html>hello"}, .error = unreadable, .message = "Text:[<html>hello]"},
      {.reply = {R"({"s":{"s":"secret-id)"}, .error = unreadable, .message = "Text:[]"},  // the log must not contain the session
      {.reply = {R"({"p":5})"}, .error = unreadable, .message = "payload"},
      {.reply = {R"({"p":"<>"})"}, .error = unreadable, .message = "Base64"},
      {.reply = {wronglySealed}, .error = badPayload, .message = "Broken Payload"},
      {.reply = {"{}"}, .error = ErrorCode::SUCCESS, .message = ""},
  };
  // The same call is used for all rows, so the last one also shows that a success doesn't return
  // the code of an earlier failure. Its empty message matches any text, so only its code is
  // checked.
  for (auto& [reply, error, message] : cases) {
    AnswerSales(reply);
    EXPECT_EQ(Sell(), error) << reply.body;
    EXPECT_THAT(calls->carSell()->GetServer().LastErrorMessage(), testing::HasSubstr(message));
  }
  // Covers the log of all rows, including the reply that breaks off within the session's id.
  EXPECT_FALSE(logged.Has("secret"));
}

TEST_F(ServerCalls, ARefusalHasItsCodeAndMessage) {
  AnswerSales(GameServerDouble::Error(ErrorCode::EVENT_NO_ROUND_SET));
  EXPECT_EQ(Sell(), ErrorCode::EVENT_NO_ROUND_SET);
  EXPECT_THAT(calls->carSell()->GetServer().LastErrorMessage(), testing::HasSubstr("the test refuses this call"));
}

TEST_F(ServerCalls, ALackOfMoneyIsNoErrorOfTheGame) {
  AnswerSales(GameServerDouble::Error(ErrorCode::INVENTORY_VALUE_BELOW_ZERO, /*extra=*/"c_Gold"));
  EXPECT_EQ(Sell(), ErrorCode::INVENTORY_VALUE_BELOW_ZERO);
  // The values of a refused call can still be read. Here, they name the item that the player
  // lacks.
  EXPECT_EQ(calls->carSell()->GetItem<std::string>("extra"), "c_Gold");
  EXPECT_FALSE(logged.Has("error:"));
}

// Each section of the player's data has a flag, such as "hideCases": 0 if the next session has to load the section again.
TEST_F(ServerCalls, AnErrorCanRequestAReloadOfSections) {
  // The list mixes a flag with an ordinary setting, which the server must not be able to reset
  // this way.
  const Value extra = Value::Map{{"refresh", Value::List{"hideCases", "account_userID"}}};
  AnswerSales(GameServerDouble::Error(ErrorCode::CAR_ALREADY_OWNED, extra));
  Storage::Set("account_userID", int64_t(5));
  EXPECT_EQ(Sell(), ErrorCode::CAR_ALREADY_OWNED);
  // The second argument is returned if nothing is stored. It is always the opposite of what a
  // reset or a set flag would give: a 0 for "hideCases" can't be the default 1, so the refusal
  // must have stored it.
  EXPECT_EQ(Storage::Get("hideCases", 1), 0);
  EXPECT_EQ(Storage::Get("hideGarage", 1), 1) << "a section that wasn't requested";
  EXPECT_EQ(Storage::Get("hideFlagsUpdate", 0), 1);
  EXPECT_EQ(Storage::Get("account_userID", int64_t(0)), 5) << "a setting that isn't a flag was changed";
}

TEST_F(ServerCalls, ADamagedEconomyFileDoesNotPreventASession) {
  // The entry has its name and both separators, so only its value is damaged.
  const std::string text = "Data_Common.CashPacks" + std::string(economyAssign) + "damaged" + std::string(economySeparator);
  engine::Files::WriteAllText(ServerSettings::SheetsDataCacheLocation(), text);
  Result result;
  // The hash belongs to the text just written, so the file in the cache matches what the server is
  // said to have.
  Storage::ServerSettings().StartLoadingSheetsData(
      engine::ToHex(engine::Md5(text)), "economy", calls->sessionInit(), StoreIn(result));
  EXPECT_EQ(result, ErrorCode::SUCCESS);
  EXPECT_TRUE(logged.Has("The server's economy data can't be loaded"));
}
