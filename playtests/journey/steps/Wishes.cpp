/*
 * Ties the fields of a Wishes to the command line: each row names an option and gives the field it
 * belongs to, the values it accepts and its help text.
 */
#include "playtests/journey/steps/Wishes.h"

#include "engine/window/Program.h"
#include "framework/texts/TestLanguages.h"

std::vector<Option> Wishes::options(Option::Names ends) {
  // Days stop at 365 and battles at 1000, whereas a seed may take any 64-bit value.
  return {{"--seed N", seed, 0, UINT64_MAX, "the same seed plays alike"},
          {"--size WxH", engine::sizeInto(size), "of the phone's screen, such as 540x960"},
          {"--language NAME", language, Corvane::Core::languageNames, "what the game speaks"},
          {"--until STEP", until, std::move(ends), "and no further"},
          {"--days N", days, 0, 365, "so many days"},
          {"--battles N", battles, 0, 1000, "so many battles, on each day if there are some"},
          {"--pictures FOLDER", pictures, Path::Folder, "what is seen on the way"},
          {"--data FOLDER", data, Path::OwnFolder, "where the device lies"}};
}
