/*
 * Offers the countries as choices and has the server confirm a new one. Apply marks the choice and
 * shows the spinner, and OnCountrySet then either stores the country and reports it through
 * OnSelected, or shows the error and restores the mark.
 */
#include "ui/settings/SettingsCountryModule.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/Countries.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/widgets/CountryFlag.h"

using namespace engine;

namespace UI {

REGISTER(SettingsCountryModule);

// Returns the countries that have a flag.
std::vector<SettingsChoiceModule::Choice> SettingsCountryModule::Choices() const {
  std::vector<Choice> choices;
  for (Row<DCopy> country : Data_UI::Countries()) {
    const std::string flag = CountryFlag(country->id, /*fallback=*/"");
    if (!flag.empty()) choices.push_back({.id = country->id, .caption = country->copy(), .picture = flag});
  }
  return choices;
}
std::string SettingsCountryModule::CurrentId() const { return Storage::User().CountryCode(); }

void SettingsCountryModule::Apply(const std::string& id) {
  // Without a change there is nothing to send, and the mark is already right.
  if (id == CurrentId()) return OnSelected();
  MarkButton(id);
  Spinner::Show();
  Data_Common::ServerCalls().profileSetCountry()->Call(Value::List{id}, To<&SettingsCountryModule::OnCountrySet>(this));
}

// The player may have closed the settings before the server answers.
void SettingsCountryModule::OnCountrySet(Row<DServerCall> item, int error) {
  Spinner::Hide();
  if (error != ErrorCode::SUCCESS) {
    ShowUnhandledError(item, error);
    // CurrentId() reads the stored country, which is updated only after a success, so it still
    // gives the previous one.
    if (!IsDestroyed()) MarkButton(CurrentId());
    return;
  }
  Storage::User().SetLanguageAndCountry(item, error);  // reads them from the answer
  if (!IsDestroyed()) OnSelected();
}

}  // namespace UI
