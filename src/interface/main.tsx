/*
 * Loads the page's styles, then starts the interface.
 */
import './ui/styles/index.css';
import { startInterface } from './app/root/start/startInterface';

startInterface();
