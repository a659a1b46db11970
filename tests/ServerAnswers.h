#pragma once
#include "game/profile/server/DServerCall.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/World.h"

// Sends a request from the game to its server, waits for the answer, and returns the error code that the caller receives:
//   EXPECT_EQ(Ask([](auto answer) { Storage::User().LoginGuest(answer, 30, true); }), ErrorCode::SUCCESS);
template <class F> int Ask(F request) {
  static constexpr int unanswered = -1000;
  const auto error = std::make_shared<int>(unanswered);  // shared, since the answer may come after Ask has given up waiting
  request(delegateLoaded(engine::Then([error](Row<DServerCall>, int with) {
    EXPECT_EQ(*error, unanswered) << "called back twice";
    *error = with;
  })));
  EXPECT_TRUE(world::Await([&] { return *error != unanswered; }));
  return *error;
}

// Makes a server call that has to succeed, and returns the data of its answer.
inline engine::Value AnswerTo(Row<DServerCall> call, engine::Value::List values) {
  EXPECT_EQ(Ask([&](const delegateLoaded& answer) { call->Call(std::move(values), answer); }), ErrorCode::SUCCESS) << call->id;
  return call->GetData();
}
