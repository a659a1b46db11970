#pragma once
#include <any>
#include <string>
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/UIScreenType.h"

// Base of all full screens. The screen manager creates a screen from its template, and opens and closes it. When the player returns
// to a screen, the manager gives it back its history tag: the state in which it was left. A screen decides whether the header is
// shown, and handles the back key while it is open.
class UIScreenBase : public engine::Component {
 public:
  ENUM_IN_CLASS(ScreenState, Open, Closed)

  UIScreenType ScreenType() const { return screenType; }
  ScreenState State() const { return state; }
  bool ShowsHeader() const { return showHeader; }
  engine::Ref<engine::CanvasGroup> canvasGroup;  // may be absent
  engine::Ref<engine::RectTransform> rectTransform;

  // ---- opening and closing
  void Init();  // called right after the creation; fits the screen into its parent
  // Runs OnScreenOpen and ParseHistoryTag, or OnScreenClose.
  engine::Routine SetScreenState(ScreenState newState, std::any historyTag);
  void ForceOpenScreen();   // shows the screen immediately, without an animation
  void ForceCloseScreen();  // hides it immediately, without an animation
  void SetCanvasGroupAlpha(float alpha);

  // ---- behaviour of each screen
  // Shows the screen; the manager waits for its end. Overrides must call this function or ForceOpenScreen.
  virtual engine::Routine OnScreenOpen();
  // Hides the screen. Overrides must call this function or ForceCloseScreen.
  virtual engine::Routine OnScreenClose();
  virtual void HandleBackButton();
  virtual void HandleNextButton();                       // called when the player continues; by default, the module handles it
  virtual std::any GetHistoryTag() { return {}; }        // the state to restore when the player returns
  virtual void ParseHistoryTag(const std::any&) {}       // restores this state; called a frame after the screen has opened
  virtual std::string ActivePart() const { return ""; }  // name of the part currently shown, on screens with several parts
  virtual bool TakesKeys() const { return false; }       // true while arrow keys and Return drive the car
  virtual engine::Routine WaitUntilRead();               // lasts until the player has had time to read the screen

  // ---- called by the engine
  void AtCreation() override;
  void EachFrame() override;  // handles the back key
  void Declare(engine::Declaration& d) override;

 protected:
  UIScreenType screenType = UIScreenType::None;
  bool showHeader = true;

 private:
  ScreenState state = ScreenState::Open;
};
