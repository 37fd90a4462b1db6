#pragma once

#include <string>

class Dump;
class Heap;

// Gives all component types of the match their numbers, once per process. Each frame calls it when it is made; whoever
// reads `componentId` before that must call it, too.
void registerComponents();

void dumpComponent(int type, const void* component, const std::string& path, Dump& dump);
// False if the component holds an impossible value, such as an unknown enumerator.
bool isComponentSound(int type, const void* component, Heap& heap);
