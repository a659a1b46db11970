#pragma once
#include <string>
#include <vector>
#include "ui/settings/SettingsChoiceModule.h"

namespace UI {

// Sets the language of the game's texts and news. The list has each language by its own name.
class SettingsLanguageModule : public SettingsChoiceModule {
 protected:
  std::vector<Choice> Choices() const override;
  std::string CurrentId() const override;
  void Apply(const std::string& id) override;
};

}  // namespace UI
