#pragma once
#include <string>
#include <vector>
#include "game/profile/server/DServerCall.h"
#include "ui/settings/SettingsChoiceModule.h"

namespace UI {

// Sets the country in the player's profile.
class SettingsCountryModule : public SettingsChoiceModule {
 protected:
  std::vector<Choice> Choices() const override;
  std::string CurrentId() const override;
  void Apply(const std::string& id) override;

 private:
  void OnCountrySet(Row<DServerCall> item, int error);
};

}  // namespace UI
