// The desktop program: starts the same application that the Android activity loads.
int runClient(int count, char** arguments);

int main(int count, char** arguments) {
    return runClient(count, arguments);
}
