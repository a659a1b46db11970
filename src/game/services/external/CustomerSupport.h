#pragma once
#include <memory>
#include <string>
#include "engine/core/Value.h"

// Customer support. This platform has no such service inside the game: its pages open in the player's browser. `issueFields`, the
// data about the player, aren't sent: only services on other platforms use them.
class CustomerSupport {
 public:
  virtual ~CustomerSupport() = default;
  //   article       "" opens the list of all articles
  //   language      the service's code for the language, such as "zh-Hans"
  //   issueFields   sent with the player's message, see GetCustomIssueFields
  virtual void Open(const std::string& article, const std::string& language, const engine::Value& issueFields) = 0;

  static CustomerSupport& Instance();
  static void SetInstance(std::shared_ptr<CustomerSupport> instance);  // replaces the instance until the game restarts

  // The player's id and name, and a privacy flag that is set for minors, about whom the service then records nothing else.
  static engine::Value GetCustomIssueFields();
  static std::string LanguageCode();
};
