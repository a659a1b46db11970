#pragma once
#include <string>
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"

class DCopy;
class TranslationElement;

// A banner for errors that shouldn't interrupt the player. It slides in, and out again after 10 seconds, in real time. The game
// reports its errors in a MessagePopup instead, which has to be closed; only a demo shows this banner yet.
class UnhandledErrorMessage : public engine::Component {
 public:
  // Shows a text that has two placeholders: for the error's number, and for the server's message.
  void SetError(int error, const std::string& message, Row<DCopy> text);
  void OnPressed() { SlideOut(); }
  void AtCreation() override { SlideIn(); }
  void Declare(engine::Declaration& d) override;

 private:
  void SlideIn();
  void SlideOut();
  void StayForAWhile();
  void Hide() { object->SetActive(false); }
  engine::Ref<TranslationElement> errorText;
};
