#pragma once

// Gives all component types of the match their numbers, once per process. A frame does it for itself; who reads
// `componentId` before there is one calls it first.
void registerComponents();
