/*
 * Reads typed values from Program::arguments and applies a tutorial step given there. The Read
 * overloads look up the word after a name with FindArgument and leave the value untouched if there
 * is none, which is how GetArgument comes to return T(). Malformed numbers, booleans and tutorial
 * steps throw std::invalid_argument. ParseTutorialStep is used twice: by the option to check the
 * text, and by CheckCommandLineForTutorial to get the step.
 */
#include "game/boot/Automation.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Option.h"
#include "engine/core/Program.h"
#include "engine/core/Text.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"

using engine::Program;

// ---- arguments

static const std::string* FindArgument(const std::string& name) {
  // Stops before the last argument, which has no value after it: a name in that place counts as
  // missing. Writing i + 1 on the left avoids size() - 1, which would wrap around for an empty
  // list. The first match wins.
  for (size_t i = 0; i + 1 < Program::arguments.size(); ++i)
    if (Program::arguments[i] == name) return &Program::arguments[i + 1];
  return nullptr;
}

// Removes the sign of "+5", which ReadNumber doesn't accept. Keeps that of "+-5", so that ReadNumber refuses it.
static std::string_view WithoutPlus(std::string_view number) {
  const bool isPositive = number.starts_with('+') && !number.starts_with("+-");
  return isPositive ? number.substr(1) : number;
}

template <class T> static void ReadNumberArgument(const std::string& name, T& value) {
  const std::string* argument = FindArgument(name);
  if (!argument) return;
  const std::string text = Norv::Extensions::Trim(*argument);
  if (!engine::ReadNumber(WithoutPlus(text), value)) throw std::invalid_argument(name + " takes a number, not " + *argument);
}

void Automation::Read(const std::string& name, int& value) { ReadNumberArgument(name, value); }
void Automation::Read(const std::string& name, float& value) { ReadNumberArgument(name, value); }

void Automation::Read(const std::string& name, std::string& value) {
  if (const std::string* argument = FindArgument(name)) value = *argument;
}

void Automation::Read(const std::string& name, bool& value) {
  const std::string* argument = FindArgument(name);
  if (!argument) return;
  const std::string text = engine::ToLower(Norv::Extensions::Trim(*argument));
  if (text != "true" && text != "false") throw std::invalid_argument(name + " takes true or false, not " + *argument);
  value = text == "true";
}

// ---- tutorials

struct TutorialStep {
  Tutorial tutorial;
  int step;
};

static TutorialStep ParseTutorialStep(const std::string& text) {
  const size_t separator = text.find('=');
  const auto tutorial = engine::EnumNames<Tutorial>::Find(text.substr(0, separator));
  int step = 0;
  // The separator must be tested first: without '=' it is npos, and npos + 1 wraps to 0, so the
  // whole text would be read as the number. "VersusRace1=2" gives the name "VersusRace1" and the
  // step 2.
  const bool hasStep = separator != text.npos && engine::ReadNumber(std::string_view(text).substr(separator + 1), step);
  if (!tutorial || *tutorial == Tutorial::None || !hasStep)
    throw std::invalid_argument("invalid tutorial step (expected NAME=STEP, such as VersusRace1=2): " + text);
  return {*tutorial, step};
}

// Lists the option in the program's help, and refuses an invalid step at once. CheckCommandLineForTutorial applies the step once
// the player is known.
static const engine::Option tutorialOption("tutorial", "NAME=STEP",
    "starts at this step of the tutorials, such as EndlessTakedown=1", [](const std::string& text) { ParseTutorialStep(text); });

void Automation::CheckCommandLineForTutorial() {
  const std::string text = GetArgument<std::string>("--tutorial");
  // Before the login there is no progress to change, so the call has no effect then.
  if (text.empty() || !Storage::User().IsLoggedIn()) return;

  const TutorialStep start = ParseTutorialStep(text);
  UserTutorialData& tutorials = Storage::User().TutorialData();
  // The order matters: this completes all tutorials, then the chosen one and those after it in the
  // enum are set back. They need forceIfLess because their new steps lie below the completed
  // progress. Earlier tutorials simply stay complete.
  tutorials.ForceSetAllTutorialProgressComplete();
  tutorials.SetTutorialProgress(start.tutorial, start.step, {.forceIfLess = true});
  for (int later = int(start.tutorial) + 1; later < int(Tutorial::MAX); ++later)
    tutorials.SetTutorialProgress(Tutorial(later), 0, {.forceIfLess = true});
}
