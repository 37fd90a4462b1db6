#pragma once

#include <string>

class Dump;
class Heap;

// Gives all component types of the match their numbers, once per process. A frame does it for itself; whoever reads
// `componentId` before there is one calls it first.
void registerComponents();

void dumpComponent(int type, const void* component, const std::string& path, Dump& dump);
bool isComponentSound(int type, const void* component, Heap& heap);  // see Members.h
