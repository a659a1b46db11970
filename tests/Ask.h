#pragma once
#include "game/profile/server/DServerCall.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/World.h"

// Has the game ask its server, waits for the answer, and gives the error that the caller hears:
//   EXPECT_EQ(Ask([](auto answer) { Storage::User().LoginGuest(answer, 30, true); }), ErrorCode::SUCCESS);
template <class F> int Ask(F request) {
  static constexpr int unanswered = -1000;
  const auto error = std::make_shared<int>(unanswered);  // the answer may come when nobody waits any more
  request(delegateLoaded(engine::Then([error](Row<DServerCall>, int with) {
    EXPECT_EQ(*error, unanswered) << "called back twice";
    *error = with;
  })));
  EXPECT_TRUE(world::Await([&] { return *error != unanswered; }));
  return *error;
}

// The same for a single call that can't fail: what the server tells.
inline engine::Value AnswerTo(Row<DServerCall> call, engine::Value::List values) {
  EXPECT_EQ(Ask([&](const delegateLoaded& answer) { call->Call(std::move(values), answer); }), ErrorCode::SUCCESS) << call->id;
  return call->GetData();
}
