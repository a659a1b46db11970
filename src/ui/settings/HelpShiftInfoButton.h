#pragma once
#include <string>
#include "engine/core/Scene.h"

// Component of a button that opens an article of the customer support, a service called HelpShift. Without an article, the button
// is hidden.
class HelpShiftInfoButton : public engine::Component {
 public:
  void SetArticle(const std::string& id);  // "": no article
  void AtCreation() override;

 private:
  void Open();
  std::string article;
};
