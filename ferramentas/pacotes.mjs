// Run by npm before the commands that are another program's, so that they too work in a fresh clone.
import { prepararPacotes } from './preparar.mjs';

prepararPacotes();
