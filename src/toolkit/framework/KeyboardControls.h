#pragma once
#include <optional>
#include "engine/interface/Controls.h"
#include "toolkit/widgets/KovraButton.h"

// Finds the controls on the screen that KeyFocus can choose, and uses them as a touch would. Pixels count from the bottom left.
namespace keyboard {

using ControlRef = engine::Ref<engine::SceneObject>;

constexpr float visibleMargin = 24;  // units of a list that stay visible beside the chosen control

engine::Box ScreenBounds(engine::SceneObject& control);  // pixels

bool TakesArrowKeys(engine::SceneObject& control);    // a slider, pages, or a text that scrolls
bool IsScrollableText(engine::SceneObject& control);  // a scroll view that shows only text at the moment
bool IsFaded(engine::SceneObject& control);    // a group that contains the control is transparent, such as a popup that fades out
bool CanBeUsed(engine::SceneObject& control);  // active, visible and not disabled
bool CoversHalfTheScreen(engine::SceneObject& control);
bool NeedsExplicitChoice(engine::SceneObject& control);  // Return only presses it if the player has chosen it
// Returns true if the control is in this list, and scrolled out of view.
bool IsScrolledOut(engine::SceneObject& control, engine::Ref<engine::ScrollView> list);

ControlRef FindControlAt(engine::Vector2 pixel);
// Returns a pixel where a touch reaches this control, and not another control over it or inside it. Returns no value if there is no
// such pixel.
std::optional<engine::Vector2> FindTouchPoint(engine::SceneObject& control);
// Returns the control that gets the keyboard frame first: the control closest to the middle of the screen or, if that control is in
// a list, the first control of the list. Never returns a control that NeedsExplicitChoice.
ControlRef FindFirstChoice();
// Returns the only button with this use. Returns null if none is in reach, or if there are several: the player then has to choose.
ControlRef FindOnlyButton(KovraButton::ReturnKeyUse use);

enum class SearchScope { All, SameList, OutsideList };  // the list is the one that contains `from`
// Returns the closest control in that direction, or null. direction: one of the four unit vectors.
ControlRef FindNext(engine::SceneObject& from, engine::Vector2 direction, SearchScope scope);

// Scrolls by a notch of the mouse wheel. Returns false if the list was so close to its end that it hardly moved.
bool Scroll(engine::ScrollView& list, engine::Vector2 direction);
// Changes a slider, turns pages or scrolls a text by one step. Returns false if it goes no further in that direction.
bool StepControl(engine::SceneObject& control, engine::Vector2 direction);

}  // namespace keyboard
