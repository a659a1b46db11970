#pragma once
#include <vector>
#include "engine/core/Event.h"
#include "game/data/Enums.h"
#include "toolkit/widgets/KovraButton.h"

// One option of the garage's filter: a type of cars, or one of the other groups that eCarType names.
class CarsGridFilterButton : public engine::Component {
 public:
  engine::Callback<eCarType> OnPressed;
  void Init(eCarType type);
  void SetLabelCategoryCopy();  // updates the text ("copy"); has to be called when the language has changed
  void SetState(bool selected);
  eCarType CarType() const { return carType; }

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnClicked() { OnPressed(carType); }
  engine::Ref<engine::SceneObject> mark;
  engine::Ref<engine::TextLabel> label;
  eCarType carType = eCarType::None;
};

// Selects which cars a garage shows: a type, hero cars, the player's own, those ready for an upgrade, or all (eCarType::None). A
// button shows the selected option, and opens the list of options.
class GarageGridFilterControl : public engine::Component {
 public:
  // ---- the selected option
  eCarType CurrentFilter() const { return currentFilter; }
  void SetActiveFilter(eCarType filter);
  engine::Event<eCarType> FilterChanged;  // sent by SetActiveFilter

  // ---- the list of options
  // Offers the options that suit the player's cars. If the selected one is no longer among them, selects all cars, without sending
  // FilterChanged: callers refresh their cars themselves.
  void UpdateFilters();
  void HideFilterList() { SetOpen(false); }
  bool IsFilterListOpen() const { return m_FilterButtonContainer->object->IsActive(); }

  void AtCreation() override;
  void AtEnable() override { HideFilterList(); }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void ShowFilterList() { SetOpen(true); }

 private:
  void SetOpen(bool open);
  void OnCurrentClicked() { SetOpen(!IsFilterListOpen()); }
  void OnFilterButtonClicked(eCarType filter);
  void AddFilterButton(eCarType filter);
  void ShowCurrentFilter();
  void RefreshFilterButtonsCopy();  // called when the language has changed

  // ---- set by the template
  engine::Ref<KovraButton> m_CurrentFilterButton;
  engine::Ref<KovraButton> m_ModalBackground;  // closes the list
  engine::Ref<engine::TextLabel> m_CurrentFilterLabel;
  engine::Ref<CarsGridFilterButton> m_FilterButtonPrefab;
  engine::Ref<engine::RectTransform> m_FilterButtonContainer;

  std::vector<engine::Ref<CarsGridFilterButton>> filterButtons;
  eCarType currentFilter = eCarType::None;
};
