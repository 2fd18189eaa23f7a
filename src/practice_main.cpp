// The program in a build without a network.
#include "client/client.h"

int main() {
  return zrv::run_client();
}
