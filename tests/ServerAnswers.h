#pragma once
#include <limits>
#include <memory>
#include <optional>
#include <source_location>
#include <utility>
#include "game/profile/server/DServerCall.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerCallFiltering.h"
#include "tests/World.h"

// ---- requests from the game to its server

// Sends a request, waits for the answer, and returns the error code that the caller receives; nullopt if no answer arrives in time.
template <class F> std::optional<int> TryAwaitAnswer(F request, double seconds = 20) {
  // Shared, since the answer may arrive after this function has returned.
  const auto error = std::make_shared<std::optional<int>>();
  const delegateLoaded onAnswer = engine::Then([error](Row<DServerCall>, int code) {
    EXPECT_FALSE(error->has_value()) << "called back twice";
    *error = code;
  });
  request(onAnswer);
  const bool hasAnswer = world::Await([&] { return error->has_value(); }, seconds);
  return hasAnswer ? *error : std::nullopt;
}

// Like TryAwaitAnswer, but the test fails if no answer arrives.
//   EXPECT_EQ(AwaitAnswer([](auto onAnswer) { Storage::User().LoginGuest(onAnswer, options); }), ErrorCode::SUCCESS);
template <class F> [[nodiscard]] int AwaitAnswer(F request) {
  const std::optional<int> error = TryAwaitAnswer(request);
  EXPECT_TRUE(error.has_value()) << "the server doesn't answer";
  return error.value_or(int(ErrorCode::UNKNOWN_ERROR));
}

// Like AwaitAnswer, but the test also fails if the answer is an error.
template <class F> void AwaitSuccess(F request, std::source_location caller = std::source_location::current()) {
  const testing::ScopedTrace trace(caller.file_name(), int(caller.line()), "request");
  EXPECT_EQ(AwaitAnswer(request), ErrorCode::SUCCESS);
}

// ---- single server calls

// Makes a call that has to succeed, and returns the data of its answer. values: the parameters in the order of ServerCalls.tsv
inline engine::Value AnswerTo(Row<DServerCall> call, engine::Value::List values) {
  EXPECT_EQ(AwaitAnswer([&](auto onAnswer) { call->Call(std::move(values), onAnswer); }), ErrorCode::SUCCESS) << call->id;
  return call->GetData();
}

inline bool IsCallRunning(Row<DServerCall> call) { return !call->CanStartCall(); }

// Makes all further calls fail, as if the game had made too many of them.
inline void BlockServerCalls() { ServerCallFiltering::MAX_QUERIES = 0; }
inline void AllowServerCalls() { ServerCallFiltering::MAX_QUERIES = std::numeric_limits<int>::max(); }
