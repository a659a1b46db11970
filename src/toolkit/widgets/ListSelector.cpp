/*
 * Shows one entry of a list of texts between two buttons; SetIndex updates the label, then reports
 * the index to the callback given to SetItems.
 */
#include "toolkit/widgets/ListSelector.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/DCopy.h"
#include "toolkit/widgets/TranslationElement.h"

using namespace engine;

REGISTER(ListSelector);

void ListSelector::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(leftButton);
  FIELD(rightButton);
  FIELD(text);
}

void ListSelector::AtCreation() {
  leftButton->onClick.Add<&ListSelector::Back>(this);
  rightButton->onClick.Add<&ListSelector::Next>(this);
}

// Calls itemChanged before it returns, for the initial entry. If items is empty, there is no call
// and the label keeps its previous text.
void ListSelector::SetItems(std::vector<Row<DCopy>> items, Callback<int> itemChanged, int initialIndex) {
  copies = std::move(items);
  onItemSelected = std::move(itemChanged);
  SetIndex(initialIndex);
}

void ListSelector::SetIndex(int index) {
  if (copies.empty()) return;
  currentIndex = Wrapped(index);
  const Ref<TranslationElement> translation = SceneObjectExtensions::GetOrAddComponent<TranslationElement>(text->object);
  translation->SetTranslationID(copies[size_t(currentIndex)]->id);
  onItemSelected(currentIndex);
}

// i counts from the current entry: with currentIndex 2, i = 1 asks for index 3, before wrapping.
std::string ListSelector::GetString(int i) const { return copies.empty() ? "" : copies[size_t(Wrapped(currentIndex + i))]->copy(); }
