// Comes before every other import: the program settles its edition while its modules load.
Object.assign(globalThis, { __EDITION__: "standalone", navigator: { onLine: true } });
