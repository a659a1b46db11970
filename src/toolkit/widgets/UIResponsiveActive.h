#pragma once
#include <vector>
#include "toolkit/widgets/UIResponsiveElement.h"
#include "toolkit/widgets/UIResponsiveListener.h"

// Two components that show some objects only in portrait, others only in landscape. No template uses them yet.

// Switches the objects after each rotation, independently of other components.
class UIResponsiveObjectActive : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  std::vector<engine::Ref<engine::SceneObject>> portObjects;  // visible in portrait only
  std::vector<engine::Ref<engine::SceneObject>> landObjects;  // visible in landscape only
};

// For use within a hierarchy of UIResponsiveElements: switches the objects before the elements below it are laid out.
class UIResponsiveActive : public UIResponsiveElement {
 public:
  void UpdateImmediately() { OnResponsiveLayout(); }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnResponsiveLayout() override;

 private:
  std::vector<engine::Ref<engine::SceneObject>> m_Portrait;   // visible in portrait only
  std::vector<engine::Ref<engine::SceneObject>> m_Landscape;  // visible in landscape only
};
