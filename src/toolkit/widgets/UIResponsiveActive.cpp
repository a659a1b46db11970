/*
 * Switches two lists of objects on and off by orientation, either directly after a rotation or as
 * one step of the layout pass through a UIResponsiveElement hierarchy.
 */
#include "toolkit/widgets/UIResponsiveActive.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

using namespace engine;

REGISTER(UIResponsiveObjectActive);
REGISTER(UIResponsiveActive);

static void SetObjectsActive(const std::vector<Ref<SceneObject>>& objects, bool isActive) {
  // Empty references in the list are skipped.
  for (auto& object : objects)
    if (object) object->SetActive(isActive);
}

void UIResponsiveObjectActive::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(portObjects);
  FIELD(landObjects);
}

// The landscape list is applied last, so it decides for an object in both lists: hidden in
// portrait, visible in landscape.
void UIResponsiveObjectActive::TriggerResponse(bool isPortrait) {
  SetObjectsActive(portObjects, isPortrait);
  SetObjectsActive(landObjects, !isPortrait);
}

void UIResponsiveActive::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Portrait);
  FIELD(m_Landscape);
}

// Hides objects before it shows others, so that an object in both lists is always visible.
void UIResponsiveActive::OnResponsiveLayout() {
  const bool isPortrait = IsPortrait();
  SetObjectsActive(isPortrait ? m_Landscape : m_Portrait, false);
  SetObjectsActive(isPortrait ? m_Portrait : m_Landscape, true);
}
