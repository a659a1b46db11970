#include "engine/core/Program.h"

namespace engine {

static std::map<std::string_view, const Option*>& Options() {
  static std::map<std::string_view, const Option*> options;
  return options;
}
static std::function<void()> mode;

Option::Option(const char* name, const char* value, const char* help, Take take, Kind kind)
    : name(name), value(value), help(help), take(take), kind(kind) {
  Options()[name] = this;
}

static const Option help("help", "", "shows this list", [](const std::string&) {
  std::fputs(Option::Help().c_str(), stdout);
  Program::Quit();
});

std::string Option::Help() {
  std::string text = "Usage: ./play [options]\nWithout options, the game starts as players see it.\n\n";
  for (auto& [key, option] : Options()) {
    std::string left = std::string("  --") + option->name + " " + option->value;
    left.resize(std::max<size_t>(left.size() + 2, 26), ' ');
    for (std::string_view lines = option->help; !lines.empty(); left.assign(26, ' ')) {
      const std::string_view line = lines.substr(0, lines.find('\n'));
      lines.remove_prefix(std::min(lines.size(), line.size() + 1));
      text += left + std::string(line) + "\n";
    }
  }
  return text;
}

void Option::Read(int count, const char* const* words) {
  Program::words.assign(words, words + count);
  for (int i = 1; i < count; ++i) {
    const std::string_view word = words[i];
    auto found = word.starts_with("--") ? Options().find(word.substr(2)) : Options().end();
    if (found == Options().end()) throw std::invalid_argument("unknown option " + std::string(word) + "\n" + Help());
    const Option* option = found->second;
    std::string argument;
    if (*option->value) {
      if (i + 1 == count) throw std::invalid_argument(std::string(word) + " needs " + option->value + "\n" + Help());
      argument = words[++i];
    }
    if (option->kind == Mode) mode = [option, argument] { option->take(argument); };
    else option->take(argument);
  }
}

bool Option::BeginMode() {
  if (mode) mode();
  return bool(mode);
}

}  // namespace engine
