#pragma once
#include <string>

// Which build this is.
struct Version {
  static constexpr const char *version = "1.8.01b2038", *branch = "Staging", *timeStamp = "6/09/2019 3:59 PM", *versionLabel = "RC",
                              *server = "live";
  static int versionBuild(std::string of = version);           // what follows the "b": 2038; 0 without it
  static std::string versionPublic(std::string of = version);  // its first three numbers: "1.8.01"
};
