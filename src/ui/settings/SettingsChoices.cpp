/*
 * Holds a list of choices and its two uses, for language and country. On opening, the base class
 * builds the buttons from Choices(), marks CurrentId() and scrolls to it; a press hands the
 * button's id to Apply(). The subclasses differ in when a choice takes effect. A language is set
 * in the game at once, while a routine tells the server. A country is stored only when the server
 * has accepted it, and OnSelected waits for that.
 */
#include "ui/settings/SettingsChoices.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/Countries.h"
#include "game/profile/ProfileRoutines.h"
#include "game/profile/UserData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/widgets/CountryFlag.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;

namespace UI {

REGISTER(SettingsLanguageModule);
REGISTER(SettingsCountryModule);

// ---- the list

void SettingsChoiceModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(button);
}

void SettingsChoiceModule::OnOpen() {
  UIModule::OnOpen();
  // The list is empty before the new buttons are added, so MarkButton and ScrollTo can't come
  // across a destroyed one.
  for (auto& oldButton : std::exchange(buttons, {})) oldButton.object->Destroy();  // the old texts may be in another language
  for (const Choice& choice : Choices()) AddButton(choice);
  button->SetActive(false);
  MarkButton(CurrentId());
  ScrollTo(CurrentId());
}

void SettingsChoiceModule::AddButton(const Choice& choice) {
  const Ref<SceneObject> buttonObject = button->Copy(button->Parent());
  buttonObject->name = choice.id;
  buttonObject->FindDescendant("Caption")->Get<TextLabel>()->SetText(choice.caption);
  if (const Ref<SceneObject> picture = buttonObject->FindDescendant("Picture")) picture->Get<Image>()->SetSprite(choice.picture);
  // Apply gets a copy of the id, because the choice itself doesn't outlive OnOpen's loop.
  Subscription click = buttonObject->Get<KovraButton>()->onClick.Add([this, id = choice.id] { Apply(id); });
  buttons.push_back({choice.id, buttonObject, std::move(click)});
  buttonObject->SetActive(true);
}

void SettingsChoiceModule::ScrollTo(const std::string& id) {
  const Ref<ScrollView> list = object->Get<ScrollView>(Scope::Descendants);
  LayOutAll(list->Content());
  const auto found = std::ranges::find(buttons, id, &ChoiceButton::id);
  // An id without a button leaves the position alone, and a single button would cause a division
  // by 0 below.
  if (found == buttons.end() || buttons.size() < 2) return;
  // For the fourth of 11 buttons this is 3/10, so the list scrolls to 0.7; the first gives 1, the
  // last 0.
  const float fractionFromTop = float(found - buttons.begin()) / float(buttons.size() - 1);
  list->SetNormalizedPosition({0, 1 - fractionFromTop});
}

void SettingsChoiceModule::MarkButton(const std::string& id) {
  // Sets every mark, so the previous one is cleared in the same pass. An unknown id leaves no
  // button marked.
  for (auto& choiceButton : buttons) choiceButton.object->FindDescendant("Mark")->SetActive(choiceButton.id == id);
}

// ---- languages, each by its own name

std::vector<SettingsChoiceModule::Choice> SettingsLanguageModule::Choices() const {
  std::vector<Choice> choices;
  for (auto& language : EnumNames<DCopy::eLanguage>::All()) {
    // If LENGTH were 12, the values 0 to 11 would be listed, but not 12 or -1.
    const bool isLanguage = language.value >= 0 && language.value < int(DCopy::eLanguage::LENGTH);  // others are special values
    if (isLanguage) choices.push_back({std::string(language.name), DCopy::GetLanguageName(DCopy::eLanguage(language.value)), ""});
  }
  return choices;
}
std::string SettingsLanguageModule::CurrentId() const { return std::string(EnumNames<DCopy::eLanguage>::Of(DCopy::Language())); }

// Tells the server the new language, and reloads the news in it.
static Routine SendLanguage(std::string id) {
  // The id is passed by value, so the routine has its own copy while it waits.
  const Row<DServerCall> call = Data_Common::ServerCalls().sessionSetLanguage();
  co_await Until([call] { return call->CanStartCall(); });  // an earlier choice may still be on its way
  UserNewsData& news = Storage::User().NewsData();
  call->Call(Value::List{id}, To(&news, [&news](Row<DServerCall>, int error) {
    if (error == ErrorCode::SUCCESS) news.RefreshNewsNow(/*callback=*/{});
  }));
}

void SettingsLanguageModule::Apply(const std::string& id) {
  MarkButton(id);
  // Find has to succeed, which holds for ids that come from Choices(). The language is set before
  // OnSelected, so its listeners already get the new one.
  DCopy::SetLanguage(*EnumNames<DCopy::eLanguage>::Find(id));
  ProfileRoutines::Start(SendLanguage(id));
  OnSelected();
}

// ---- countries

std::vector<SettingsChoiceModule::Choice> SettingsCountryModule::Choices() const {
  std::vector<Choice> choices;
  for (Row<DCopy> country : Data_UI::Countries()) {
    const std::string flag = CountryFlag(country->id, /*fallback=*/"");
    if (!flag.empty()) choices.push_back({country->id, country->copy(), flag});
  }
  return choices;
}
std::string SettingsCountryModule::CurrentId() const { return Storage::User().CountryCode(); }

void SettingsCountryModule::Apply(const std::string& id) {
  MarkButton(id);
  // Choosing the present country again needs no server call, but still counts as a choice.
  if (id == CurrentId()) return OnSelected();
  Spinner::Show();
  Data_Common::ServerCalls().profileSetCountry()->Call(Value::List{id}, To<&SettingsCountryModule::OnCountrySet>(this));
}

void SettingsCountryModule::OnCountrySet(Row<DServerCall> item, int error) {
  Spinner::Hide();
  if (error != ErrorCode::SUCCESS) {
    ShowUnhandledError(item.Get(), error);
    // The stored country is still the old one, so this takes the mark back from the refused
    // choice.
    if (!IsDestroyed()) MarkButton(CurrentId());
    return;
  }
  // Runs even if the module is gone, since the profile has to follow the server; only OnSelected
  // depends on the module.
  Storage::User().SetLanguageAndCountry(item, error);  // reads them from the answer
  if (!IsDestroyed()) OnSelected();
}

}  // namespace UI
