#pragma once
#include "engine/core/Scene.h"

// On a button: it opens the customer support's page on one subject. Where nothing is written about it there is no button.
class HelpShiftInfoButton : public engine::Component {
 public:
  void SetArticle(const std::string& code);  // "": none
  void AtCreation() override;

 private:
  void Open();
  std::string article;
};
