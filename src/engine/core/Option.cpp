#include "engine/core/Option.h"
#include "engine/core/Program.h"
#include "engine/core/Split.h"
#include "engine/core/Text.h"

namespace engine {

static std::map<std::string_view, const Option*>& Options() {
  static std::map<std::string_view, const Option*> options;
  return options;
}

static std::function<void()> chosenMode;  // empty if the command line has no Mode

Option::Option(const char* name, const char* valueName, const char* help, Handler handler, Kind kind)
    : name(name), valueName(valueName), help(help), handler(handler), kind(kind) {
  Options()[name] = this;
}

static const Option help("help", "", "shows this list", [](const std::string&) {
  std::fputs(Option::Help().c_str(), stdout);
  Program::Quit();
});

std::string Option::Help() {
  constexpr size_t explanationColumn = 26;
  std::string text = "Usage: ./play [options]\nWithout options, the game starts normally.\n\n";
  for (auto& [key, option] : Options()) {
    std::string leftPart = std::string("  --") + option->name + " " + option->valueName;
    leftPart.resize(std::max(leftPart.size() + 2, explanationColumn), ' ');
    for (const std::string& line : Split(option->help, '\n')) {
      text += leftPart + line + "\n";
      leftPart.assign(explanationColumn, ' ');  // further lines of the explanation are indented
    }
  }
  return text;
}

void Option::Parse(int count, const char* const* arguments) {
  Program::arguments.assign(arguments, arguments + count);
  for (int i = 1; i < count; ++i) {
    const std::string_view name = arguments[i];
    const auto found = name.starts_with("--") ? Options().find(name.substr(2)) : Options().end();
    if (found == Options().end()) throw std::invalid_argument("unknown option " + std::string(name) + "\n" + Help());
    const Option* option = found->second;
    std::string argument;
    const bool takesValue = *option->valueName;
    if (takesValue) {
      if (i + 1 == count) throw std::invalid_argument(std::string(name) + " needs " + option->valueName + "\n" + Help());
      argument = arguments[++i];
    }
    if (option->kind == Mode) chosenMode = [option, argument] { option->handler(argument); };
    else option->handler(argument);
  }
}

int Option::ParseNumber(const std::string& value) {
  int number = 0;
  if (!ReadNumber(value, number) || number < 0) throw std::invalid_argument(value + " is not a number");
  return number;
}

bool Option::BeginMode() {
  if (chosenMode) chosenMode();
  return bool(chosenMode);
}

}  // namespace engine
