#pragma once
#include <string>
#include <string_view>

// The economy text: new rows for some of the sheets, kept beside the game so that prices and rewards can change without a new
// build. It is a row of entries "key\u0278text of a worksheet" with \u01A9 between them.
class DataJSON {
 public:
  static constexpr std::string_view splitSet = "\u01A9", splitAssign = "\u0278";

  // Reloads each sheet that the text has an entry for, in a fixed order; says which it lacks. What can't be read is a
  // std::invalid_argument: that sheet and those after it stay as they are.
  static void Load(std::string_view combinedJSON);
  static bool GetKeyValue(std::string_view set, std::string& key, std::string& value);   // false: no entry
};
