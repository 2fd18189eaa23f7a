#include "client/client.h"

int main() { return zrv::run_client(); }
