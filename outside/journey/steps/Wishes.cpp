/*
 * Puts the value of one command line option into its field of Wishes. A name that isn't known here
 * changes nothing and gives false.
 */
#include "outside/journey/steps/Wishes.h"

#include "engine/core/Value.h"

bool Wishes::take(const std::string& option, const std::string& value) {
  using engine::Value;
  // Throws if the value doesn't begin with a number.
  if (option == "--seed") seed = std::stoull(value);
  else if (option == "--size") read(Value{Value::Kind::Word, value, {}, {}}, size);
  else if (option == "--language") language = value;
  else if (option == "--pictures") pictures = value;
  else if (option == "--data") data = value;
  else if (option == "--until") until = value;
  else if (option == "--days") days = std::stoi(value);
  else if (option == "--battles") battles = std::stoi(value);
  else return false;
  return true;
}
