#include "engine/render/ShaderText.h"
#include <algorithm>
#include <sstream>
#include <utility>
#include <vector>

namespace engine {

static bool IsInWord(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

template <class F> static void EachWord(std::string_view text, F use) {
  for (size_t at = 0; at < text.size();) {
    size_t end = at;
    while (end < text.size() && IsInWord(text[end])) ++end;
    if (end > at) use(std::string(text.substr(at, end - at)));
    at = end + 1;
  }
}

// "#if defined(ROAD) || defined(TRACK)", "#ifdef ROAD", "#ifndef ROAD": any of the words.
static bool Holds(const std::string& condition, const std::set<std::string>& defined) {
  bool any = false;
  EachWord(condition, [&](const std::string& word) { any |= defined.contains(word); });
  return any != condition.starts_with("#ifndef");
}

static std::string ChosenLines(const std::string& text, const std::set<std::string>& defined) {
  struct Choice {
    bool isIn, wasIn;  // isIn: this branch is active; wasIn: it or one before it was
  };
  std::vector<Choice> choices;
  std::istringstream lines(text);
  std::string chosen;
  for (std::string line; std::getline(lines, line); chosen += line + "\n") {
    line.erase(std::min(line.find("//"), line.size()));
    line.erase(line.find_last_not_of(" \r") + 1);
    if (line.starts_with("#line")) continue;  // also in inactive branches, since the following line numbers depend on it
    if (line.starts_with("#endif")) choices.pop_back();
    else if (line.starts_with("#else")) choices.back() = {!choices.back().wasIn, true};
    else if (line.starts_with("#elif")) {
      const bool holds = !choices.back().wasIn && Holds(line, defined);
      choices.back() = {holds, holds || choices.back().wasIn};
    } else if (line.starts_with("#if")) {
      const bool holds = Holds(line, defined);
      choices.push_back({holds, holds});
    } else if (std::ranges::all_of(choices, &Choice::isIn)) continue;
    line.clear();
  }
  return chosen;
}

// A function, or the text between two functions.
struct Item {
  size_t begin, end;
  std::string function;
};

static std::vector<Item> ItemsOf(const std::string& text) {
  std::vector<Item> items;
  // Begin of the item, begin of its last declaration, and the last character that isn't a blank.
  size_t begin = 0, declaration = 0, last = 0;
  int depth = 0;
  bool isFunction = false;
  for (size_t at = 0; at < text.size(); ++at) {
    const char c = text[at];
    if (c == '{' && depth++ == 0 && text[last] == ')') {
      const size_t open = text.find('(', declaration);
      size_t name = open;
      while (name > declaration && IsInWord(text[name - 1])) --name;
      items.push_back({begin, declaration, ""});
      items.push_back({declaration, at, text.substr(name, open - name)});
      isFunction = true;
    }
    if (c == '}' && --depth == 0 && std::exchange(isFunction, false)) items.back().end = begin = declaration = at + 1;
    const bool endsDirective = c == '\n' && at > 0 && text[text.rfind('\n', at - 1) + 1] == '#';
    if (depth == 0 && (c == ';' || endsDirective)) declaration = at + 1;
    if (!std::isspace(static_cast<unsigned char>(c))) last = at;
  }
  items.push_back({begin, text.size(), ""});
  return items;
}

std::string Preprocess(const std::string& text, const std::set<std::string>& defined) {
  const std::string chosen = ChosenLines(text, defined);
  const std::vector<Item> items = ItemsOf(chosen);
  auto textOf = [&](const Item& item) { return std::string_view(chosen).substr(item.begin, item.end - item.begin); };
  std::set<std::string> named{"main"};
  std::vector<bool> runs(items.size());
  for (bool isMore = true; std::exchange(isMore, false);)
    for (size_t i = 0; i < items.size(); ++i) {
      if (runs[i] || !(items[i].function.empty() || named.contains(items[i].function))) continue;
      runs[i] = isMore = true;
      EachWord(textOf(items[i]), [&](std::string word) { named.insert(std::move(word)); });
    }
  std::string left;
  for (size_t i = 0; i < items.size(); ++i)
    if (runs[i]) left += textOf(items[i]);
    else left.append(size_t(std::ranges::count(textOf(items[i]), '\n')), '\n');
  return left;
}

}  // namespace engine
