// Keeps this floor buildable until its first source.
