// Reads all content and names every mistake with file, line and column.
// rooms: framework/content lockstep simulation/enums
#include "framework/content/ContentCheck.h"

int main() {
  auto mistakes = checkSheets("content/Configurations");
  for (const std::string& mistake : mistakes) std::printf("%s\n", mistake.c_str());
  if (mistakes.empty()) return std::printf("The content is fine.\n"), 0;
  std::printf("%zu mistakes\n", mistakes.size());
  return 1;
}
