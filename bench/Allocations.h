#pragma once

// How often the program has asked for memory since it started: what runs every frame shouldn't.
long Allocations();
