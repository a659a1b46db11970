/*
 * Rebuilds the list at each opening from the subclass's choices, then marks the current one and
 * scrolls to it. A press only passes the button's id to the subclass's Apply, which has to move
 * the mark and call OnSelected itself.
 */
#include "ui/settings/SettingsChoiceModule.h"
#include "engine/core/Declaration.h"
#include "engine/interface/Controls.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;

namespace UI {

void SettingsChoiceModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(button);
}

void SettingsChoiceModule::OnOpen() {
  UIModule::OnOpen();
  // Creates the buttons each time, since the language may have changed.
  for (auto& oldButton : std::exchange(buttons, {})) oldButton.object->Destroy();
  for (const Choice& choice : Choices()) AddButton(choice);
  button->SetActive(false);
  MarkButton(CurrentId());
  ScrollTo(CurrentId());
}

void SettingsChoiceModule::AddButton(const Choice& choice) {
  const Ref<SceneObject> copy = button->Copy(button->Parent());
  copy->name = choice.id;
  copy->FindDescendant("Caption")->Get<TextLabel>()->SetText(choice.caption);
  if (const Ref<SceneObject> picture = copy->FindDescendant("Picture")) picture->Get<Image>()->SetSprite(choice.picture);
  // The lambda keeps its own copy of the id, since the choice is gone after OnOpen's loop.
  Subscription click = copy->Get<KovraButton>()->onClick.Add([this, id = choice.id] { Apply(id); });
  buttons.push_back({.id = choice.id, .object = copy, .clickSubscription = std::move(click)});
  // From the second opening on, the template is already hidden when it is copied.
  copy->SetActive(true);
}

void SettingsChoiceModule::MarkButton(const std::string& id) {
  for (auto& choiceButton : buttons) choiceButton.object->FindDescendant("Mark")->SetActive(choiceButton.id == id);
}

void SettingsChoiceModule::ScrollTo(const std::string& id) {
  const auto found = std::ranges::find(buttons, id, &ChoiceButton::id);
  if (found == buttons.end() || buttons.size() < 2) return;
  const Ref<ScrollView> list = object->Get<ScrollView>(Scope::Descendants);
  LayOutAll(list->Content());  // the new buttons have no positions yet
  // The second of 5 buttons gives 1/4, so the position becomes 0.75, where 1 is the top. A single
  // button would divide by 0.
  const float fractionFromTop = float(found - buttons.begin()) / float(buttons.size() - 1);
  list->SetNormalizedPosition({0, 1 - fractionFromTop});
}

}  // namespace UI
