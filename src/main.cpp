#include "engine/Runtime.h"

int main() {
    engine::Runtime runtime;
    runtime.Frame(0.02f);
}
