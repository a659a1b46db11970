#pragma once
#include <vector>
#include "toolkit/widgets/UIResponsiveElement.h"
#include "toolkit/widgets/UIResponsiveListener.h"

// Two components that show different objects in each orientation. No template uses them yet.

// The simple one of the two: shows different objects in portrait and landscape, if they depend on nothing but the orientation.
class UIResponsiveObjectActive : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  std::vector<engine::Ref<engine::SceneObject>> portObjects;
  std::vector<engine::Ref<engine::SceneObject>> landObjects;
};

// Shows different objects in portrait and landscape, as part of a hierarchy of responsive elements, whose layouts depend on which
// objects are visible.
class UIResponsiveActive : public UIResponsiveElement {
 public:
  void UpdateImmediately() { OnResponsiveLayout(); }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnResponsiveLayout() override;

 private:
  std::vector<engine::Ref<engine::SceneObject>> m_Portrait;
  std::vector<engine::Ref<engine::SceneObject>> m_Landscape;
};
