#pragma once
#include <string>
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/profile/GameServerDouble.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"

// A test of what the player sees if a server call fails. Tests of the calls themselves use ServerCalls.h.
struct ServerErrors : Interface {
  using Request = GameServerDouble::Request;
  using MessagePopup = UI::Popups::MessagePopup;
  static constexpr int someError = GameServerDouble::someError;

  GameServerDouble server;
  Data_CommonTypes::SheetServerCalls& calls = Data_Common::ServerCalls();
  int answers = 0;  // number of answers since the last Sell()
  int error = 0;    // error code of the last answer

  ServerErrors() {
    Connect();
    Sell();  // the first call of a run also tests the connection, which would disturb the tests' lists of calls
    EXPECT_TRUE(WaitForAnswer());
  }
  void Connect() { Storage::ServerSettings().SetServerURL(server.Address()); }
  static void Disconnect() { Storage::ServerSettings().SetServerURL("http://127.0.0.1:1/call/"); }  // no server uses port 1

  // Makes a call that stands for any call that changes data.
  void Sell() {
    const delegateLoaded onSold(this, [this](Row<DServerCall>, int code) {
      ++answers;
      error = code;
    });
    answers = 0;
    calls.carSell()->Call(engine::Value::List{/*items=*/nullptr, "car"}, onSold);
  }
  // Waits until Sell() has been answered. Returns false if there is no answer.
  bool WaitForAnswer() {
    return world::Await([&] { return answers > 0; });
  }
  static GameServerDouble::Reply Ok(const Request& request) { return GameServerDouble::Ok(request); }

  // Waits for the next message, and returns it.
  engine::Ref<MessagePopup> NextPopup() {
    EXPECT_TRUE(world::Await([&] { return bool(popups->CurrentPopup()); }));
    world::Play(.5);  // waits until the popup has opened
    return popups->CurrentPopup().As<MessagePopup>();
  }
  static std::string Body(engine::Ref<MessagePopup> popup) { return TextOf(popup->object, "Body"); }
};
