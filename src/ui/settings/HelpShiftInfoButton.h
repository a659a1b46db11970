#pragma once
#include "engine/core/Scene.h"

// On a button: it opens the customer support's page on one subject.
class HelpShiftInfoButton : public engine::Component {
 public:
  void SetArticle(const std::string& code) { article = code; }
  void AtCreation() override;

 private:
  void Open();
  std::string article;
};
