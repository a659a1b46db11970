#pragma once
#include <memory>
#include <string>
#include "engine/core/Value.h"

// Answers questions and takes complaints. This platform has no such service inside the game: its pages open in the player's
// browser, and are told nothing of whoever asks.
class CustomerSupport {
 public:
  virtual ~CustomerSupport() = default;
  // An article, or "" for the list of all. The language is one of theirs, "zh-Hans"; the fields go with what the player writes.
  virtual void Open(const std::string& article, const std::string& language, const engine::Value& issueFields) = 0;

  static CustomerSupport& Instance();
  static void Use(std::shared_ptr<CustomerSupport> other);  // until the game begins anew

  // Who asks: whether nothing more may be noted of them, as for minors, and by which number and name they play.
  static engine::Value GetCustomIssueFields();
  static std::string LanguageCode();
};
