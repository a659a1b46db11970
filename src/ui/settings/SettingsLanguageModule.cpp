/*
 * Offers the game's languages and applies a choice without waiting for the server. Apply switches
 * the texts and reports the choice at once, while a separate routine sends the language; the news
 * are reloaded only when the server has accepted it.
 */
#include "ui/settings/SettingsLanguageModule.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/ProfileRoutines.h"
#include "game/profile/UserData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/server/ErrorCode.h"

using namespace engine;

namespace UI {

REGISTER(SettingsLanguageModule);

using LanguageNames = EnumNames<DCopy::eLanguage>;  // the ids: "en", "es" …

std::vector<SettingsChoiceModule::Choice> SettingsLanguageModule::Choices() const {
  std::vector<Choice> choices;
  // Relies on the languages being numbered from 0 without gaps; LENGTH is their count and isn't
  // listed.
  for (int i = 0; i < int(DCopy::eLanguage::LENGTH); ++i) {
    const auto language = DCopy::eLanguage(i);
    choices.push_back({.id = std::string(LanguageNames::Of(language)), .caption = DCopy::GetLanguageName(language), .picture = ""});
  }
  return choices;
}
std::string SettingsLanguageModule::CurrentId() const { return std::string(LanguageNames::Of(DCopy::Language())); }

// Tells the server the new language, and reloads the news in it.
static Routine SendLanguage(std::string id) {
  // The routine owns its copy of the id and uses nothing of the module, which may be closed during
  // the wait.
  const Row<DServerCall> call = Data_Common::ServerCalls().sessionSetLanguage();
  co_await Until([call] { return call->CanStartCall(); });  // an earlier choice may still be on its way
  UserNewsData& news = Storage::User().NewsData();
  call->Call(Value::List{id}, To(&news, [&news](Row<DServerCall>, int error) {
    if (error == ErrorCode::SUCCESS) news.RefreshNewsNow(/*callback=*/{});
  }));
}

void SettingsLanguageModule::Apply(const std::string& id) {
  MarkButton(id);
  DCopy::SetLanguage(*LanguageNames::Find(id));
  ProfileRoutines::Start(SendLanguage(id));
  OnSelected();
}

}  // namespace UI
