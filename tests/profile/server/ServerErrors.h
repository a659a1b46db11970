#pragma once
#include <string>
#include "game/data/sheets/common/ServerCalls.h"
#include "tests/profile/GameServerDouble.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"

// How the player experiences server errors.
struct ServerErrors : Interface {
  using Request = GameServerDouble::Request;
  using MessagePopup = UI::Popups::MessagePopup;
  static constexpr int someError = GameServerDouble::someError;

  GameServerDouble server;
  Data_CommonTypes::SheetServerCalls& calls = Data_Common::ServerCalls();
  int answers = 0;  // number of answers to Sell
  int error = 0;    // error code of the last answer

  ServerErrors() {
    Connect();
    Sell();  // the first call of a run also tests the connection, which would disturb the counts of the tests
    EXPECT_TRUE(WaitForAnswer());
    answers = 0;
  }
  bool WaitForAnswer() {  // false if none arrives
    return world::Await([&] { return answers > 0; });
  }
  static GameServerDouble::Reply Ok(const Request& request) { return GameServerDouble::Ok(request); }
  void Connect() { Storage::ServerSettings().SetServerURL(server.Address()); }
  static void Disconnect() { Storage::ServerSettings().SetServerURL("http://127.0.0.1:1/call/"); }
  // Makes a call, as an example.
  void Sell() {
    const delegateLoaded onSold(this, [this](Row<DServerCall>, int code) {
      ++answers;
      error = code;
    });
    calls.carSell()->Call(engine::Value::List{/*items=*/nullptr, "car"}, onSold);
  }
  engine::Ref<MessagePopup> NextPopup() {
    EXPECT_TRUE(world::Await([&] { return bool(popups->CurrentPopup()); }));
    world::Play(.5);  // waits until the popup has opened
    return popups->CurrentPopup().As<MessagePopup>();
  }
  static std::string Body(engine::Ref<MessagePopup> popup) {
    return popup->object->FindDescendant("Body")->Get<engine::TextLabel>()->Text();
  }
};
