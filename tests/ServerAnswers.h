#pragma once
#include <memory>
#include <source_location>
#include <utility>
#include "game/profile/server/DServerCall.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerCallFiltering.h"
#include "tests/World.h"

// Sends a request from the game to its server, waits for the answer, and returns the error code that the caller receives:
//   EXPECT_EQ(AwaitAnswer([](auto onAnswer) { Storage::User().LoginGuest(onAnswer, options); }), ErrorCode::SUCCESS);
template <class F> [[nodiscard]] int AwaitAnswer(F request) {
  static constexpr int pending = -1000;               // no error has this code
  const auto error = std::make_shared<int>(pending);  // shared, since the answer may come after AwaitAnswer has given up waiting
  const delegateLoaded onAnswer = engine::Then([error](Row<DServerCall>, int code) {
    EXPECT_EQ(*error, pending) << "called back twice";
    *error = code;
  });
  request(onAnswer);
  EXPECT_TRUE(world::Await([&] { return *error != pending; }));
  return *error;
}

// Sends a request from the game to its server, waits for the answer, and fails the test if the answer is an error.
template <class F> void AwaitSuccess(F request, std::source_location caller = std::source_location::current()) {
  const testing::ScopedTrace trace(caller.file_name(), int(caller.line()), "request");
  EXPECT_EQ(AwaitAnswer(request), ErrorCode::SUCCESS);
}

inline bool IsCallRunning(Row<DServerCall> call) { return !call->CanStartCall(); }

// Makes all server calls fail, as if the game had made too many of them, or allows them again.
inline void BlockServerCalls(bool areBlocked) {
  constexpr int normalLimit = 40;
  ServerCallFiltering::MAX_QUERIES = areBlocked ? 0 : normalLimit;
}

// Makes a server call that has to succeed, and returns the data of its answer. values: the call's parameters, in the order of
// ServerCalls.tsv
inline engine::Value AnswerTo(Row<DServerCall> call, engine::Value::List values) {
  EXPECT_EQ(AwaitAnswer([&](const delegateLoaded& answer) { call->Call(std::move(values), answer); }), ErrorCode::SUCCESS)
      << call->id;
  return call->GetData();
}
