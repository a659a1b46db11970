#pragma once
#include <optional>
#include <string>
#include <utility>
#include <vector>
#include "engine/input/Input.h"
#include "engine/interface/Controls.h"

class UIScreenBase;

// Lets the player use the interface by keyboard. Arrow keys move a frame from one control to the next, and lists scroll along; on
// sliders, tabs and pages, left and right change the value. Return touches the framed control. Without a frame, it presses the only
// main button in reach (they are yellow), or else continues a conversation or another view that can be touched anywhere.
class KeyFocus : public engine::RectPart {
 public:
  void EachFrame() override;   // handles the keys
  void AfterFrame() override;  // places the frame
  void Declare(engine::Declaration& d) override;

  // The control with the frame, for tests; null if there is no frame.
  engine::Ref<engine::SceneObject> Chosen() const { return chosen; }

 private:
  enum class ChosenBy { Game, Player };
  struct View {              // what the player currently sees
    engine::Identity popup;  // id of the topmost popup; empty if none is open
    std::string screen;      // name of the screen or of its selected tab
    bool operator==(const View&) const = default;
  };
  struct PreviousChoice {
    View view;
    engine::Vector2 pixel{0};
  };

  static View CurrentView();
  bool IsShown() const;    // a control is chosen, and the player uses the keyboard
  bool IsInSight() const;  // the chosen control can be touched, or is being scrolled into view

  // Keys
  void HandleReturn();
  void PressWithReturn();
  std::optional<engine::Vector2> FindWhatReturnPresses() const;
  void HandleArrows();
  void Move(engine::Vector2 direction);

  // The choice
  void UpdateChoice();  // replaces the chosen control if necessary
  void ForgetPixelsAfterResize();
  void ChooseForPlayer(bool isChosenUsable, double unusableTime);  // unusableTime: s since the chosen control was last usable
  static bool CanRecall(engine::SceneObject& control);             // the frame may return to this control
  void EnterView(const View& newView);                             // recalls the player's last choice in the view
  void ForgetPixels();                                             // forgets where on the screen all earlier choices were
  void GoTo(engine::Ref<engine::SceneObject> next);                // chooses the control, and scrolls it into view
  void Choose(engine::Ref<engine::SceneObject> control, ChosenBy by);
  void ClearChoice();
  engine::Ref<engine::SceneObject> FindEarlierChoice(bool isChosenUsable) const;
  engine::Ref<engine::SceneObject> LastOpenedItem() const;  // the list item that Return pressed last; null if it isn't visible

  // Lists
  void FollowList();  // moves the frame to the row that appeared when the last key scrolled the list
  void ScrollIntoView();

  engine::Ref<engine::RectTransform> frame;

  // ---- the current choice. All times in this class are in s of real time.
  bool isLastInputKey = false;  // false after a touch
  engine::Ref<engine::SceneObject> chosen;
  ChosenBy chosenBy = ChosenBy::Game;  // a main button that appears later takes the frame from a control that the game chose
  double lastUsableTime = 0;           // last time at which the chosen control was usable
  double nextCheckTime = 0;            // when UpdateChoice checks the chosen control again

  // ---- held keys, and lists that they scroll
  struct {
    engine::Key key = engine::Key::None;
    double nextRepeatTime = 0;
  } heldArrow;
  struct {
    bool isHeld = false;                       // Return is held, and acts as a finger on the control
    engine::Ref<engine::SceneObject> control;  // the control that Return pressed last
    double time = -engine::Infinity;           // time of the last press in s
  } returnPress;
  struct {
    bool isActive = false;  // the list scrolls until all of the chosen control is visible
    double endTime = 0;     // when scrolling ends at the latest
  } scrolling;
  // Direction in which the last key press has scrolled a list; otherwise zero. The next game frame chooses the row that has
  // appeared.
  engine::Vector2 revealDirection{0};
  double lastDrivingTime = -engine::Infinity;  // last time at which keys drove the car

  // ---- where the player continues after coming back. Earlier choices are remembered as pixels, since controls are often created
  // again.
  engine::Vector2 screenSize{0};  // the pixels below are only valid for this size
  engine::Ref<UIScreenBase> lastScreen;
  View view;
  std::optional<engine::Vector2> lastPixel;     // the last choice in the current view
  std::vector<PreviousChoice> previousChoices;  // the last choice in each view of this screen
  struct {
    engine::Ref<engine::ScrollView> list;  // null if it wasn't in a list
    engine::Vector2 pixel{0};
  } lastOpenedItem;  // the list item that Return pressed last, such as a car whose page then opened
};
