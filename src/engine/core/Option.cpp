#include "engine/core/Option.h"
#include "engine/core/Program.h"
#include "engine/core/Split.h"
#include "engine/core/Text.h"

namespace engine {

// All options by name, without the dashes. The map is created at the first call, since other files register options before main().
static std::map<std::string_view, const Option*>& Options() {
  static std::map<std::string_view, const Option*> options;
  return options;
}

static std::function<void()> chosenMode;  // empty if the command line has no Mode

Option::Option(const char* name, const char* valueName, const char* help, Handler handler, Kind kind)
    : valueName(valueName), help(help), handler(handler), kind(kind) {
  Options()[name] = this;
}

static const Option help("help", "", "shows this list", [](const std::string&) {
  std::fputs(Option::Help().c_str(), stdout);
  Program::Quit();
});

std::string Option::Help() {
  constexpr size_t explanationColumn = 26;
  std::string text = "Usage: ./play [options]\nWithout options, the game starts normally.\n\n";
  for (auto& [name, option] : Options()) {
    std::string leftPart = "  --" + std::string(name) + " " + option->valueName;
    leftPart.resize(std::max(leftPart.size() + 2, explanationColumn), ' ');
    for (const std::string& line : Split(option->help, '\n')) {
      text += leftPart + line + "\n";
      leftPart.assign(explanationColumn, ' ');  // further lines of the explanation are indented
    }
  }
  return text;
}

static const Option& FindOption(std::string_view argument) {
  const auto found = argument.starts_with("--") ? Options().find(argument.substr(2)) : Options().end();
  if (found == Options().end()) throw std::invalid_argument("unknown option " + std::string(argument) + "\n" + Option::Help());
  return *found->second;
}

void Option::Parse(int count, const char* const* arguments) {
  Program::arguments.assign(arguments, arguments + count);
  for (int i = 1; i < count; ++i) {  // the first argument is the program's name
    const Option& option = FindOption(arguments[i]);
    std::string value;
    const bool takesValue = *option.valueName;
    if (takesValue) {
      const bool isLast = i + 1 == count;
      if (isLast) throw std::invalid_argument(std::string(arguments[i]) + " needs " + option.valueName + "\n" + Help());
      value = arguments[++i];
    }

    if (option.kind == Mode) chosenMode = [&option, value] { option.handler(value); };
    else option.handler(value);
  }
}

int Option::ParseNumber(const std::string& value) {
  int number = 0;
  if (!ReadNumber(value, number) || number < 0) throw std::invalid_argument(value + " is not a number");
  return number;
}

bool Option::BeginMode() {
  if (!chosenMode) return false;
  chosenMode();
  return true;
}

}  // namespace engine
